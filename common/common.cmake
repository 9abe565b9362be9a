add_storey(common)
target_link_libraries(common PUBLIC $<LINK_LIBRARY:WHOLE_ARCHIVE,engine>)
