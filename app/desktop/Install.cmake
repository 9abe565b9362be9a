# Puts the game into the desktop's menu, with the path that it has been installed to: menus know only the login's PATH.
set(program "${CMAKE_INSTALL_PREFIX}/bin/lanecrest")
string(REGEX REPLACE "([\"`$])" "\\\\\\\\\\1" exec "${program}") # for a quoted word, in a value with escapes of its own
string(REPLACE "%" "%%" exec "\"${exec}\"")
set(share "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/share")
configure_file(${CMAKE_CURRENT_LIST_DIR}/lanecrest.desktop "${share}/applications/lanecrest.desktop" @ONLY)
file(TOUCH_NOCREATE "${share}/icons/hicolor") # desktops look for new icons only when it is newer than their cache
