// Over real sockets, on this machine only.
#include "server/net/LocalServer.h"

#include "common/records/Envelopes.h"
#include "common/records/LoginRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/MainThread.h"
#include "engine/base/TempFolder.h"
#include "engine/base/Text.h"
#include "engine/net/Http.h"
#include "engine/net/WebSocket.h"
#include "server/net/Certificate.h"
#include "server/net/Listener.h"
#include "tests/server/Guards.h"

#include <boost/asio/ip/tcp.hpp>
#include <deque>
#include <gmock/gmock.h>
#include <sqlite3.h>

using namespace testing;

namespace game::server {

namespace {

template <class Condition> bool WaitFor(Condition condition) {
    for (int i = 0; i < 10'000 && !condition(); i++) {
        engine::MainThread::RunPosted();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
}

engine::HttpReply Send(engine::HttpRequest request) {
    const auto transfer = engine::SendHttp(std::move(request));
    EXPECT_TRUE(WaitFor([&] { return transfer->IsDone(); }));
    return transfer->Reply();
}

boost::asio::ip::tcp::endpoint EndpointOf(const std::string& address) { // such as "http://127.0.0.1:4711"
    const auto port = engine::ParseNumber<std::uint16_t>(address.substr(address.rfind(':') + 1)).value();
    return {boost::asio::ip::address_v4::loopback(), port};
}

engine::HttpRequest SigningIn(const std::string& address, const std::string& device) {
    const RequestParameter request{
        .data = NetMsgHelper::SerializeAndEncrypt(LoginRequest{.deviceId = device}), .requestId = 1};
    return {.url = address + "/prod/Bowling/UserLogin", .method = "POST", .body = engine::WriteJson(request)};
}

LoginResponse SignIn(const std::string& address, const std::string& device) { // an empty one when it fails
    const auto text = NetMsgHelper::DecodePayload(Send(SigningIn(address, device)).body);
    const auto reply = NetMsgHelper::Deserialize<ServerMsg<LoginResponse>>(text.value_or(""));
    return reply && reply->data ? *reply->data : LoginResponse();
}

// A game that looks for its server.
class Finder {
public:
    explicit Finder(const std::filesystem::path& folder)
        : server({.folder = folder, .package = engine::Assets::PackageFolder()},
                 [this](const std::string& address, auto&) {
                     engine::MainThread::Post([this, address] { found = address; });
                 }) {}
    std::string Find() {
        found.reset();
        server.Find();
        EXPECT_TRUE(WaitFor([&] { return found.has_value(); }));
        return found.value_or("");
    }

private:
    std::optional<std::string> found;
    LocalServer server;
};

// No machine meets the locks of another, as on some network drives.
class NoSharedLocks {
public:
    NoSharedLocks() { sqlite3_vfs_register(sqlite3_vfs_find("unix-none"), true); }
    ~NoSharedLocks() { sqlite3_vfs_register(usual, true); }

private:
    sqlite3_vfs* const usual = sqlite3_vfs_find(nullptr);
};

struct LocalServerTest : Test {
    const engine::TempFolder folder;
};

TEST_F(LocalServerTest, IsOneForEachFolder) {
    std::optional<Finder> first(folder.path);
    Finder second(folder.path), third(folder.path);
    const std::string address = first->Find();
    EXPECT_THAT(address, StartsWith("http://127.0.0.1:"));
    EXPECT_EQ(second.Find(), address);
    EXPECT_EQ(first->Find(), address);
    first.reset();
    EXPECT_EQ(second.Find(), address); // which it runs now, where known addresses lead
    EXPECT_EQ(third.Find(), address);
}

// A game was left open on one of them.
TEST_F(LocalServerTest, KeepsWhatWasPlayedOnAnotherMachineMeanwhile) {
    const NoSharedLocks networkDrive;
    std::optional<Finder> left(folder.path);
    const std::string before = left->Find();
    std::map<std::string, std::string> players{{"first", SignIn(before, "first").userId}};
    std::filesystem::remove(folder / "server.lock");

    std::optional<Finder> later(folder.path);
    const std::string address = later->Find();
    EXPECT_EQ(SignIn(address, "first").userId, players["first"]);
    EXPECT_NE(players["first"], "");
    for (int i = 0; i < 20; i++) players[std::to_string(i)] = SignIn(address, std::to_string(i)).userId;
    EXPECT_EQ(SignIn(before, "left").userId, "");
    EXPECT_EQ(left->Find(), "") << "they would take each other's place in turns";
    later.reset();
    left.reset();

    Finder again(folder.path);
    const std::string now = again.Find();
    for (const auto& [device, player] : players) EXPECT_EQ(SignIn(now, device).userId, player) << device;
}

TEST_F(LocalServerTest, TakesAnotherPortWhenItsOwnIsTaken) {
    const engine::TempFolder neighbours;
    Finder neighbour(neighbours.path), game(folder.path);
    const std::string taken = neighbour.Find();
    engine::WriteFile(folder / "server.lock", std::to_string(EndpointOf(taken).port()) + " word");
    const std::string address = game.Find();
    EXPECT_NE(address, taken);
    EXPECT_TRUE(Send({.url = address + "/greeting"}).IsOk());
}

TEST_F(LocalServerTest, AnswersAgainAfterTooManyConnections) {
    Finder game(folder.path);
    const std::string address = game.Find();
    {
        const ResourceLimit fewFiles(RLIMIT_NOFILE, 64);
        std::atomic<bool> isFull = false;
        const LogWatch watch([&](auto, const std::string& line) {
            if (line.starts_with("No more conn")) isFull = true;
        });
        boost::asio::io_context io;
        std::deque<boost::asio::ip::tcp::socket> crowd;
        boost::system::error_code error;
        while (!error) crowd.emplace_back(io).open(boost::asio::ip::tcp::v4(), error);
        crowd.front().connect(EndpointOf(address));
        EXPECT_TRUE(WaitFor([&] { return isFull.load(); }));
    }
    EXPECT_TRUE(Send({.url = address + "/greeting"}).IsOk());
}

TEST_F(LocalServerTest, OthersMeetTheKeyThatTheyWereTold) {
    Listener listener({.folder = folder.path, .package = engine::Assets::PackageFolder()},
                      {.certificateFolder = folder.path, .greeting = "hello"});
    std::thread thread([&] { listener.Run(); });
    const std::string address = listener.Address();
    std::string host = "127.0.0.1:" + std::to_string(listener.Port());
    const auto isMet = [&](const std::string& key) {
        bool isOpen = false, isClosed = false;
        const auto socket = engine::OpenWebSocket(
            "wss://" + host + "/prod" + key, {},
            {.opened = [&] { isOpen = true; }, .closed = [&](const std::string&) { isClosed = true; }});
        EXPECT_TRUE(WaitFor([&] { return isOpen || isClosed; }));
        const engine::HttpReply reply = Send({.url = "https://" + host + "/greeting" + key});
        EXPECT_EQ(reply.body == "hello", isOpen);
        EXPECT_EQ(reply.hasOtherKey, !isOpen);
        return isOpen;
    };
    EXPECT_FALSE(isMet("")); // no authority vouches for it
    EXPECT_FALSE(isMet("#sha256//" + std::string(43, 'A') + "="));
    const std::string key = address.substr(address.find('#'));
    EXPECT_TRUE(isMet(key));
    boost::asio::io_context io;
    boost::system::error_code isMissing;
    boost::asio::ip::tcp::socket(io).connect({boost::asio::ip::address_v6::loopback(), 1}, isMissing);
    if (isMissing == boost::asio::error::connection_refused) { // the machine has IPv6
        host = "[::1]:" + std::to_string(listener.Port());
        EXPECT_TRUE(isMet(key));
    }
    listener.Stop();
    thread.join();
}

TEST_F(LocalServerTest, KeepsItsAddressWhateverIsLost) {
    const std::filesystem::path key = folder / "server.key", certificate = folder / "server.crt",
                                database = folder / "server.db";
    const auto pin = [&] {
        Store store({.folder = folder.path, .package = engine::Assets::PackageFolder()});
        return CertificateIn(folder.path, store).keyPin;
    };
    const std::string first = pin(), pem = engine::ReadFile(key).value();
    const auto loseDatabase = [&] {
        for (const auto& entry : std::filesystem::directory_iterator(folder.path))
            if (entry.path().string().starts_with(database.string())) std::filesystem::remove(entry);
    };
    const std::pair<const char*, std::function<void()>> losses[] = {
        {"no certificate", [&] { std::filesystem::remove(certificate); }},
        {"a damaged certificate", [&] { engine::WriteFile(certificate, "damaged"); }},
        {"no key", [&] { std::filesystem::remove(key); }},
        {"half a key", [&] { engine::WriteFile(key, pem.substr(0, pem.size() / 2)); }},
        {"no database", loseDatabase},
    };
    for (const auto& [what, lose] : losses) {
        SCOPED_TRACE(what);
        lose();
        EXPECT_EQ(pin(), first);
        EXPECT_EQ(engine::ReadFile(key), pem);
        EXPECT_EQ(std::filesystem::status(key).permissions(),
                  std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    }
    const engine::TempFolder others;
    Store other({.folder = others.path, .package = engine::Assets::PackageFolder()});
    EXPECT_NE(CertificateIn(others.path, other).keyPin, first);
    const std::string theirs = engine::ReadFile(others / "server.key").value();
    engine::WriteFile(key, theirs);
    EXPECT_EQ(pin(), first) << "the accounts depend on it";
    EXPECT_EQ(engine::ReadFile(folder / "server.key.unused"), theirs);
}

TEST_F(LocalServerTest, SaysWhenThereCanBeNone) {
    engine::WriteFile(folder / "a file", "");
    EXPECT_EQ(Finder(folder / "a file").Find(), "");
}

TEST_F(LocalServerTest, AnswersGamesButNoWebPages) {
    Finder game(folder.path);
    const std::string address = game.Find();
    engine::HttpRequest signIn = SigningIn(address, "device");
    const LoginResponse me = SignIn(address, "device");

    // Files
    const std::string table = me.configList.at(0).url;
    EXPECT_EQ(Send({.url = table}).Header("Content-Length"),
              Send({.url = table, .method = "HEAD"}).Header("Content-Length"));
    EXPECT_EQ(Send({.url = address + "/files/server.db"}).status, 404);

    // Requests
    signIn.headers = {{"Origin", "http://somewhere"}};
    EXPECT_EQ(Send(signIn).status, 403);
    signIn.headers.clear();
    signIn.body.resize(3 << 20);
    EXPECT_FALSE(Send(signIn).IsOk());

    // Connections
    std::string got, end;
    const auto open = [&](std::string token) {
        got = end = "";
        return engine::OpenWebSocket("ws" + address.substr(4) + "/prod", {{kTokenHeader, token}},
                                     {.received = [&](std::string text) { got = text; },
                                      .closed = [&](const std::string&) { end = "closed"; }});
    };
    auto socket = open(me.token);
    ASSERT_TRUE(WaitFor([&] { return socket->IsOpen(); }));
    socket->Send(engine::WriteJson(RequestWrapper{.action = "MatchSearch"}));
    EXPECT_TRUE(WaitFor([&] { return !got.empty(); }));
    {
        constexpr int kStrangers = 700; // more than an address may have
        boost::asio::io_context io;
        std::deque<boost::asio::ip::tcp::socket> strangers;
        for (int i = 0; i < kStrangers; i++) strangers.emplace_back(io).connect(EndpointOf(address));
        EXPECT_TRUE(Send({.url = address + "/greeting"}).IsOk());
        got.clear();
        socket->Send(engine::WriteJson(RequestWrapper{.action = "MatchSearch"}));
        EXPECT_TRUE(WaitFor([&] { return !got.empty(); })) << "whoever has signed in stays";
    }
    socket = open("a guess");
    EXPECT_TRUE(WaitFor([&] { return !end.empty(); }));
}

}

}
