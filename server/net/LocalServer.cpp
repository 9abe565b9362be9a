#include "server/net/LocalServer.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/net/FileLock.h"
#include "server/net/Listener.h"

#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <thread>

namespace game::server {

namespace {

constexpr std::chrono::seconds kPatience{10}, kGreetingPatience{1};

// What the lock's file says: the port, and a word by which the server there is known.
struct Notice {
    int port = 0;
    std::string word;

    static Notice Read(const std::string& text) {
        const auto parts = engine::Split(text, " ");
        if (parts.size() != 2) return {};
        return {engine::ParseNumber<std::uint16_t>(parts[0]).value_or(0), parts[1]};
    }
    std::string Text() const { return engine::Concat(port, ' ', word); }
};

bool Greets(const Notice& notice) {
    namespace http = boost::beast::http;
    boost::asio::io_context io;
    boost::beast::tcp_stream stream(io);
    boost::beast::flat_buffer buffer;
    http::request<http::empty_body> question(http::verb::get, "/greeting", 11);
    question.set(http::field::host, "127.0.0.1");
    http::response<http::string_body> answer;
    bool isRight = false;
    stream.expires_after(kGreetingPatience);
    stream.async_connect(
        {boost::asio::ip::address_v4::loopback(), std::uint16_t(notice.port)}, [&](auto error) {
            if (error) return;
            http::async_write(stream, question, [&](auto error, std::size_t) {
                if (error) return;
                http::async_read(stream, buffer, answer,
                                 [&](auto error, std::size_t) { isRight = !error && answer.body() == notice.word; });
            });
        });
    io.run();
    return isRight;
}

std::string NewWord() {
    std::random_device random;
    return engine::ToHex(engine::Concat(random(), ' ', random())).substr(0, 32);
}

}

class LocalServer::Running {
public:
    Running(const ServerWorld& world, FileLock given) : lock(std::move(given)) {
        Notice notice = Notice::Read(lock.Read());
        lock.Write("");
        notice.word = NewWord();
        listener.emplace(world, ListenerOptions{.port = notice.port, .greeting = notice.word});
        notice.port = listener->Port();
        lock.Write(notice.Text());
        thread = std::thread([this] { engine::RunGuarded("local server", [&] { listener->Run(); }); });
    }
    ~Running() {
        listener->Stop();
        thread.join();
        listener.reset(); // closes the database before others may open it
    }
    std::string Address() const { return listener->Address(); }

private:
    FileLock lock;
    std::optional<Listener> listener;
    std::thread thread;
};

LocalServer::LocalServer(ServerWorld world) : world(std::move(world)) {}
LocalServer::~LocalServer() = default;

std::string LocalServer::FindOrStart() {
    const std::lock_guard guard(mutex);
    std::string address;
    engine::RunGuarded("local server", [&] {
        const std::filesystem::path file = world.folder / "server.lock";
        std::filesystem::create_directories(world.folder);
        const auto end = std::chrono::steady_clock::now() + kPatience;
        while (!running && address.empty() && std::chrono::steady_clock::now() < end) {
            if (FileLock lock{file}) {
                running = std::make_unique<Running>(world, std::move(lock));
            } else if (const Notice notice = Notice::Read(engine::ReadFile(file).value_or(""));
                       notice.port && Greets(notice)) {
                address = engine::Concat("http://127.0.0.1:", notice.port);
            } else {
                std::this_thread::sleep_for(std::chrono::milliseconds(50));
            }
        }
        if (running) address = running->Address();
    });
    if (address.empty()) engine::LogError("There is no server, and none can be started");
    return address;
}

}
