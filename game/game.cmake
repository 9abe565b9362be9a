add_layer(game)
target_link_libraries(game PUBLIC $<LINK_LIBRARY:WHOLE_ARCHIVE,common>)
