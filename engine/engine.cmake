find_package(CURL REQUIRED)
find_package(OpenSSL REQUIRED)
find_package(Boost 1.74 REQUIRED CONFIG) # headers only
find_package(ZLIB REQUIRED)
find_package(Freetype REQUIRED)
find_package(nlohmann_json REQUIRED)
find_package(pugixml REQUIRED)
pkg_check_modules(ENGINE_LIBS REQUIRED IMPORTED_TARGET
    sdl2 epoxy bullet openal vorbisfile libzip harfbuzz icu-uc icu-i18n libpng libturbojpeg)

# ImageFile is also in a library of the asset build; the others take as long as a folder each.
set_source_files_properties(${CMAKE_SOURCE_DIR}/engine/assets/ImageFile.cpp ${CMAKE_SOURCE_DIR}/engine/net/WebSocket.cpp
    ${CMAKE_SOURCE_DIR}/engine/net/SocketHost.cpp ${CMAKE_SOURCE_DIR}/engine/net/NetStream.cpp
    PROPERTIES SKIP_UNITY_BUILD_INCLUSION ON)
add_layer(engine)
target_link_libraries(engine PUBLIC Threads::Threads PRIVATE
    PkgConfig::ENGINE_LIBS CURL::libcurl OpenSSL::SSL OpenSSL::Crypto Boost::headers ZLIB::ZLIB Freetype::Freetype
    nlohmann_json::nlohmann_json pugixml::pugixml)
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang") # whose coroutines Boost 1.74 doesn't find
    target_compile_definitions(engine PRIVATE BOOST_ASIO_HAS_CO_AWAIT)
endif()
