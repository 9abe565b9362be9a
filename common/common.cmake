add_layer(common)
target_link_libraries(common PUBLIC $<LINK_LIBRARY:WHOLE_ARCHIVE,engine>)
