#include "server/net/LocalServer.h"

#include "engine/base/FileLock.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/net/Listener.h"
#include "server/store/SavedStates.h"
#include "server/store/ServerTables.h"

#include <boost/asio/ip/tcp.hpp>

namespace game::server {

namespace {

constexpr std::chrono::seconds kPatience{10}; // with another game's server
constexpr std::chrono::seconds kGreetingPatience{1};

struct NoLocks : engine::Fault {
    using Fault::Fault;
};

// The text in the lock's file, by which other games find the server: its port, and a word that it alone
// knows.
struct Notice {
    int port = 0; // 0: the file says something else
    std::string word;

    static Notice Read(const std::string& text) {
        const auto parts = engine::Split(text, " ");
        if (parts.size() != 2) return {};
        return {engine::ParseNumber<std::uint16_t>(parts[0]).value_or(0), parts[1]};
    }
    std::string Text() const { return engine::Concat(port, ' ', word); }
};

// Whether the server of this notice still runs: then it answers "/greeting" with its word.
bool Greets(const Notice& notice) {
    using boost::asio::ip::tcp;
    tcp::iostream line;
    line.expires_after(kGreetingPatience);
    line.connect(tcp::endpoint(boost::asio::ip::address_v4::loopback(), std::uint16_t(notice.port)));
    line << "GET /greeting HTTP/1.0\r\nHost: 127.0.0.1\r\n\r\n" << std::flush;
    const std::string answer(std::istreambuf_iterator<char>(line), {}); // until it closes the line
    return answer.ends_with("\r\n\r\n" + notice.word);
}

// Why there is no server, after this exception.
LocalServer::Trouble TroubleOf(const std::exception& error, const std::filesystem::path& package) {
    using Trouble = LocalServer::Trouble;
    if (dynamic_cast<const DatabaseInUse*>(&error)) return {Trouble::InUse};
    if (dynamic_cast<const NoLocks*>(&error)) return {Trouble::NoLocks};
    if (const auto* unreadable = dynamic_cast<const Unreadable*>(&error))
        return {Trouble::Unreadable, unreadable->file.string()};
    try {
        const ServerTables read(package);
    } catch (const std::exception&) {
        return {Trouble::Damaged};
    }
    return {};
}

std::string NewWord() {
    Luck luck;
    return engine::Concat(luck(), '-', luck());
}

}

LocalServer::LocalServer(ServerWorld world, Found found)
    : world(std::move(world)), found(std::move(found)), thread([this](std::stop_token stop) { Work(stop); }) {
}

LocalServer::~LocalServer() {
    thread.request_stop();
    const std::lock_guard guard(mutex);
    if (running) running->Stop();
}

void LocalServer::Find() {
    const std::lock_guard guard(mutex);
    if (running) return found(running->Address(), {});
    isAsked = true;
    asked.notify_one();
}

void LocalServer::Work(std::stop_token stop) {
    while (WaitUntilAsked(stop)) {
        try {
            FindOrRun(stop);
        } catch (const std::exception& error) {
            const Trouble trouble = TroubleOf(error, world.package);
            engine::LogCaught("local server");
            found("", trouble);
        }
    }
}

// Returns false when this ends.
bool LocalServer::WaitUntilAsked(std::stop_token stop) {
    std::unique_lock guard(mutex);
    if (!asked.wait(guard, stop, [this] { return isAsked; })) return false;
    isAsked = false;
    return true;
}

// Tells of the server of another game, or runs one here until it is stopped.
void LocalServer::FindOrRun(std::stop_token stop) {
    const std::filesystem::path file = world.folder / "server.lock";
    // Only a new start of the game takes the place back, or two games would do so in turns.
    if (isReplaced) return found("", {Trouble::InUse});
    std::filesystem::create_directories(world.folder);
    const auto end = std::chrono::steady_clock::now() + kPatience;
    while (!stop.stop_requested()) {
        engine::FileLock lock(file);
        if (lock) return Run(std::move(lock), stop);
        const Notice notice = Notice::Read(engine::ReadFile(file).value_or(""));
        if (notice.port && Greets(notice)) return found(engine::Concat("http://127.0.0.1:", notice.port), {});
        const bool isOver = std::chrono::steady_clock::now() > end;
        if (isOver && lock.IsRefused()) throw NoLocks(file.string() + " can't be locked");
        if (isOver && lock.IsTaken()) throw engine::Fault("the server in this folder doesn't answer");
        if (isOver) throw engine::Fault(file.string() + " can't be opened");
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
}

void LocalServer::Run(engine::FileLock lock, std::stop_token stop) {
    Notice notice = Notice::Read(lock.Read()); // has the former port: games may still know that address
    notice.word = NewWord();
    // Before the database is read: from now on, a game that was left open elsewhere writes no more.
    lock.Write(notice.Text());
    ServerWorld watched = world;
    watched.isReplaced = [&] { return CheckIfReplaced(lock); }; // the listener ends before `lock`
    Listener listener(watched, {.port = notice.port, .greeting = notice.word});
    if (notice.port != listener.Port() && !CheckIfReplaced(lock)) {
        notice.port = listener.Port();
        lock.Write(notice.Text());
    }
    if (isReplaced) return; // as `found` has heard already
    SetRunning(&listener);
    found(listener.Address(), {});
    if (!stop.stop_requested()) listener.Run();
    SetRunning(nullptr);
}

void LocalServer::SetRunning(Listener* listener) {
    const std::lock_guard guard(mutex);
    running = listener;
}

// Whether a server on another machine has written to the lock's file. Then this one tells so, and stops.
bool LocalServer::CheckIfReplaced(const engine::FileLock& lock) {
    if (isReplaced || !lock.IsOverwritten()) return isReplaced;
    engine::LogError("A game on another machine goes on with ", world.folder.string());
    isReplaced = true;
    found("", {Trouble::InUse}); // before whoever asks hears that it has failed
    const std::lock_guard guard(mutex);
    if (running) running->Stop();
    return true;
}

}
