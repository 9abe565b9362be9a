find_package(SQLite3 REQUIRED)

add_storey(server)
target_link_libraries(server PUBLIC $<LINK_LIBRARY:WHOLE_ARCHIVE,common> PRIVATE
    SQLite::SQLite3 OpenSSL::SSL OpenSSL::Crypto)
