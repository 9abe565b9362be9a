// server [--port N] [--data DIR]: both servers for several machines. Prints the address that LANECREST_SERVER
// takes.
#include "engine/assets/Assets.h"
#include "engine/base/FileLock.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/net/Listener.h"

#include <csignal>
#include <iostream>
#include <thread>

int main(int count, char** words) {
    int port = 7421;
    std::filesystem::path folder = engine::Assets::WritableFolder() / "public-server";
    for (int i = 1; i < count; i += 2) {
        const std::string_view name = words[i], value = i + 1 < count ? words[i + 1] : "";
        const auto number = engine::ParseNumber<std::uint16_t>(value);
        if (name == "--port" && number) {
            port = *number;
        } else if (name == "--data" && !value.empty()) {
            folder = value;
        } else {
            std::cerr << "usage: server [--port N] [--data DIR]\n";
            return 2;
        }
    }
    sigset_t ends; // for all threads to come
    sigemptyset(&ends);
    for (int signal : {SIGINT, SIGTERM}) sigaddset(&ends, signal);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr);
    try {
        std::filesystem::create_directories(folder);
        const engine::FileLock lock(folder / "server.lock");
        if (!lock) {
            std::cerr << "Another server works in " << folder << '\n';
            return 1;
        }
        game::server::Listener listener({.folder = folder, .package = engine::Assets::PackageFolder()},
                                        {.port = port, .certificateFolder = folder});
        std::cout << listener.Address() << std::endl;
        std::jthread thread([&] { listener.Run(); });
        int signal = 0;
        sigwait(&ends, &signal);
        listener.Stop();
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
