add_layer(game)
target_link_libraries(game PUBLIC $<LINK_LIBRARY:WHOLE_ARCHIVE,common>)
# It mostly waits for players, and compiles a sixth faster so. What runs all the time is in the layers below.
target_compile_options(game PRIVATE $<$<CONFIG:RelWithDebInfo>:-O1>)
