find_package(SQLite3 REQUIRED)

# Takes nearly as long to compile as all other files of its folder.
set_source_files_properties(${CMAKE_SOURCE_DIR}/server/net/SocketSession.cpp PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)
add_layer(server)
target_link_libraries(server PUBLIC $<LINK_LIBRARY:WHOLE_ARCHIVE,common> PRIVATE
    SQLite::SQLite3 OpenSSL::SSL OpenSSL::Crypto)
