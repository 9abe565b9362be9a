add_storey(game)
target_link_libraries(game PUBLIC engine)
