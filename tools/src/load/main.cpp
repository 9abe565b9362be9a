// Measures how long players wait for a server that others misuse. See --help.
#include "common/lane/ThrowUtil.h"
#include "common/records/AccountRecords.h"
#include "common/records/ChallengeRecords.h"
#include "common/records/Envelopes.h"
#include "common/records/FriendRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "common/wire/NetMsgHelper.h"
#include "common/wire/ThrowCodec.h"
#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "server/net/Listener.h"
#include "server/net/ServerLog.h"
#include "server/sparring/Bowler.h"
#include "server/store/Route.h"

#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <csignal>
#include <cstdio>
#include <deque>
#include <fstream>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace game;
using namespace game::server;
namespace net = boost::asio;
namespace http = boost::beast::http;
using net::ip::tcp;

namespace {

constexpr const char* kHelp = "usage: tools/load\n"
                              "Starts a server of its own on this machine, and lets many misuse it in "
                              "several ways, some seconds each. Prints "
                              "how long others wait\n"
                              "meanwhile for half, 99 of 100 and all of their answers, in milliseconds, the "
                              "server's memory, and its part of "
                              "a core. What\n"
                              "a busy machine makes both sides wait for a core is left out.\n";

double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Of a thread, in seconds: on a core, and waiting for one.
struct Cores {
    double used = 0, waited = 0;
};
Cores CoresOf(const std::string& thread) {
    std::ifstream file(engine::Concat("/proc/", thread, "/schedstat"));
    Cores cores;
    file >> cores.used >> cores.waited;
    return {cores.used / 1e9, cores.waited / 1e9};
}

class Connection {
public:
    explicit Connection(int port) {
        socket.connect({net::ip::address_v4::loopback(), std::uint16_t(port)});
        socket.set_option(tcp::no_delay(true));
    }
    std::string Post(std::string_view route, const std::string& token, const std::string& body) {
        http::request<http::string_body> request(http::verb::post, engine::Concat(kRouteFolder, route), 11);
        request.set(http::field::host, "localhost");
        request.set(std::string(kTokenHeader), token);
        request.body() = body;
        request.prepare_payload();
        http::write(socket, request);
        http::response<http::string_body> response;
        http::read(socket, buffer, response);
        return std::move(response.body());
    }
    void Write(const std::string& bytes) { net::write(socket, net::buffer(bytes)); }

private:
    net::io_context io;
    tcp::socket socket{io};
    boost::beast::flat_buffer buffer;
};

struct Player {
    std::string token;
    LoginResponse account;
    int lastRequest = 0;

    template <class Request>
    std::string Ask(Connection& server, std::string_view route, const Request& request) {
        const std::string body = engine::WriteJson(
            RequestParameter{.data = NetMsgHelper::SerializeAndEncrypt(request), .requestId = ++lastRequest});
        return server.Post(route, token, body);
    }
    Player(Connection& server, const std::string& device) {
        account = Read<LoginResponse>(Ask(server, "UserLogin", LoginRequest{.deviceId = device}));
        token = account.token;
    }
    template <class Reply> static Reply Read(const std::string& answer) {
        return NetMsgHelper::Deserialize<ServerMsg<Reply>>(NetMsgHelper::DecodePayload(answer).value())
            .value()
            .data.value();
    }
};

struct Waits {
    std::vector<double> seconds;
    void Print(const char* name, const Cores& used, double lasted, const std::string& server) {
        std::ranges::sort(seconds);
        const auto part = [&](double share) {
            return 1000 * seconds[std::size_t(share * double(seconds.size() - 1))];
        };
        std::ifstream file(engine::Concat("/proc/", server, "/statm"));
        long pages = 0;
        file >> pages >> pages;
        std::printf("%-28s %7zu %8.1f %8.1f %8.1f %8ld %7.0f%%\n", name, seconds.size(), part(0.5),
                    part(0.99), part(1), pages * sysconf(_SC_PAGESIZE) >> 20, 100 * used.used / lasted);
        std::fflush(stdout);
    }
};

// One who plays as always, while `misuse` goes on.
template <class Misuse> void Measure(const char* name, int port, const std::string& server, Misuse misuse) {
    constexpr double kOften = 0.02, kLeast = 8;
    Connection connection(port);
    Player player(connection, "honest");
    std::atomic<bool> isOver = false;
    std::jthread others([&] {
        try {
            misuse();
        } catch (const std::exception& refused) {
            std::printf("(%s)\n", refused.what());
        }
        isOver = true;
    });
    const std::string me = engine::Concat("self/task/", gettid());
    const Cores before = CoresOf(server);
    const double begun = Now();
    Waits waits;
    while (!isOver || Now() < begun + kLeast) {
        const double asked = Now(), waited = CoresOf(server).waited + CoresOf(me).waited;
        player.Ask(connection, "UserSyncData", SyncDataRequest{});
        const double took = Now() - asked;
        waits.seconds.push_back(std::max(0., took - (CoresOf(server).waited + CoresOf(me).waited - waited)));
        std::this_thread::sleep_for(std::chrono::duration<double>(kOften));
    }
    waits.Print(name, {CoresOf(server).used - before.used}, Now() - begun, server);
}

// More than can be answered at once: each player asks a few times.
void Overload(int port, const std::string& server) {
    constexpr int kAtOnce = 60, kEach = 50, kRequests = 3;
    std::vector<std::vector<double>> all(kAtOnce);
    const Cores before = CoresOf(server);
    const double begun = Now();
    {
        std::vector<std::jthread> threads;
        for (int i = 0; i < kAtOnce; i++)
            threads.emplace_back([&, i] {
                Connection connection(port);
                for (int k = 0; k < kEach; k++) {
                    Player player(connection, engine::Concat("crowd ", i, ' ', k));
                    for (int request = 0; request < kRequests; request++) {
                        const double asked = Now();
                        player.Ask(connection, "UserSyncData", SyncDataRequest{});
                        all[std::size_t(i)].push_back(Now() - asked);
                    }
                }
            });
    }
    Waits waits;
    for (const auto& each : all) waits.seconds.insert(waits.seconds.end(), each.begin(), each.end());
    waits.Print("60 at once, all of them", {CoresOf(server).used - before.used}, Now() - begun, server);
}

// A player's connection to the match server.
class Socket {
public:
    Socket(net::io_context& io, int port, const std::string& token) : socket(io) {
        socket.next_layer().connect({net::ip::address_v4::loopback(), std::uint16_t(port)});
        socket.set_option(boost::beast::websocket::stream_base::decorator(
            [token](boost::beast::websocket::request_type& request) {
                request.set(std::string(kTokenHeader), token);
            }));
        socket.handshake("localhost", "/prod");
    }
    template <class T> void Send(const char* action, const T& data, std::optional<std::string> record = {}) {
        queue.push_back(engine::WriteJson(RequestWrapper{.action = action,
                                                         .data = NetMsgHelper::SerializeAndEncrypt(data),
                                                         .extraData = std::move(record)}));
        if (queue.size() == 1) Write();
    }
    ResponseWrapper Receive() {
        boost::beast::flat_buffer frame;
        socket.read(frame);
        return NetMsgHelper::Deserialize<ResponseWrapper>(boost::beast::buffers_to_string(frame.data()))
            .value();
    }
    void Drain() {
        socket.async_read(unread, [this](boost::beast::error_code error, std::size_t) {
            unread.clear();
            if (!error) Drain();
        });
    }

private:
    void Write() {
        socket.async_write(net::buffer(queue.front()), [this](boost::beast::error_code error, std::size_t) {
            queue.pop_front();
            if (!error && !queue.empty()) Write();
        });
    }

    boost::beast::websocket::stream<tcp::socket> socket;
    std::deque<std::string> queue;
    boost::beast::flat_buffer unread;
};

// A throw into the gutter, whose record is as long as the server takes.
struct PaddedThrow {
    ThrowToRecord begun;
    PlaybackData record;
    std::string text;

    PaddedThrow(const ServerTables& tables, const LoginResponse& account, const MatchLane& lane) {
        constexpr int kRack = (1 << kPinCount) - 1, kHead = 10;
        constexpr char kComment = 0x10; // in the flags of a gzip head, the fourth byte
        const Tuning& tuning = tables.tuning;
        Bowler bowler(tables, tuning, 0.1f, 1);
        const EquipItem& ball = *std::ranges::find_if(account.ownedEquipList, [&](const EquipItem& item) {
            return tables.Find<EquipmentData>(item.id)->equipType == EquipType::Ball;
        });
        do {
            const Gesture gesture{0.5f, {bowler.Between(-1, 1), bowler.Between(0, 1)}};
            begun = bowler.Throw(gesture, ball, lane, kRack, 1);
            record = ThrowRecorder(begun).Run();
        } while (record.pinStatus != 0);
        std::string bytes = GameUtil::PackThrowData(record);
        bytes[3] = char(bytes[3] | kComment);
        bytes.insert(kHead, std::string(kLongestRecord - bytes.size() - 1, 'x') + '\0');
        text = engine::ToBase64(bytes);
    }
};

// Pairs of friends who go on throwing into the gutter.
void TieWithoutEnd(int port) {
    constexpr int kPairs = 200, kTurns = 10;
    constexpr std::chrono::milliseconds kTurn{4400}, kMoment{300};
    const ServerTables tables(engine::Assets::PackageFolder());
    net::io_context io;
    Connection connection(port);
    std::deque<Socket> sockets;
    std::vector<Socket*> order; // of each match, who begins and who doesn't
    std::vector<std::string> matches;
    std::optional<PaddedThrow> thrown;
    int rounds = 0;
    for (int i = 0; i < kPairs; i++) {
        Player one(connection, engine::Concat("tie ", i)), other(connection, engine::Concat("tied ", i));
        const auto befriend = [&](Player& player, const Player& with) {
            player.Ask(connection, "FriendOperation",
                       FriendOperationRequest{.friendUserId = with.account.userId,
                                              .operation = FriendOperation::AddFriend});
        };
        const auto challenge = [&](Player& player, const Player& with, ChallengeOperation operation) {
            return Player::Read<ChallengeResponse>(
                player.Ask(connection, "Challenge",
                           ChallengeRequest{.operation = operation, .opponentId = with.account.userId}));
        };
        befriend(one, other);
        befriend(other, one);
        challenge(one, other, ChallengeOperation::Challenge);
        const ChallengeResponse match = challenge(other, one, ChallengeOperation::ChallengeAccept);
        if (!thrown) thrown.emplace(tables, one.account, LaneOf(tables, match.matchConfigId, match.pinShape));
        rounds = tables.Find<EloData>(match.matchConfigId)->round;
        matches.push_back(match.matchUuid);
        Socket* pair[] = {&sockets.emplace_back(io, port, one.token),
                          &sockets.emplace_back(io, port, other.token)};
        for (Socket* each : pair)
            each->Send("FriendChallengeReady", FriendChallengeReadyRequestData{.matchUuid = match.matchUuid});
        io.restart();
        io.run();
        const auto begins =
            NetMsgHelper::GetResponseData<FriendChallengeReadyResponseData>(pair[0]->Receive());
        if (!begins.value().firstThrow) std::swap(pair[0], pair[1]);
        order.insert(order.end(), {pair[0], pair[1]});
    }
    for (Socket& socket : sockets) socket.Drain();
    MatchProgress progress(rounds);
    for (int turn = 0; turn < kTurns; turn++) {
        const MatchStep& now = progress.Now();
        const auto forAll = [&](auto play) {
            for (std::size_t i = 0; i < matches.size(); i++)
                play(matches[i], *order[2 * i + std::size_t(now.player)],
                     *order[2 * i + std::size_t(1 - now.player)]);
        };
        forAll([&](const std::string& match, Socket& thrower, Socket& watcher) {
            thrower.Send("RoundEnter", RoundEnterRequestData{.matchUuid = match,
                                                             .roundIndex = now.roundIndex,
                                                             .throwIndex = now.throwIndex,
                                                             .replayCount = now.replayCount});
            watcher.Send("RemoteRoundEnter", RemoteRoundEnterRequestData{.matchUuid = match,
                                                                         .roundIndex = now.roundIndex,
                                                                         .throwIndex = now.throwIndex,
                                                                         .replayCount = now.replayCount});
        });
        io.restart();
        io.run_for(kTurn);
        forAll([&](const std::string& match, Socket& thrower, Socket&) {
            thrower.Send("ThrowBall", ThrowBallRequestData{.matchUuid = match,
                                                           .roundIndex = now.roundIndex,
                                                           .throwIndex = now.throwIndex,
                                                           .releaseTime = thrown->begun.releaseTime,
                                                           .throwPos = thrown->begun.ballPosition,
                                                           .replayCount = now.replayCount,
                                                           .throwParam = thrown->begun.thrown});
            thrower.Send("UploadThrowData",
                         UploadThrowDataRequestData{.matchUuid = match,
                                                    .roundIndex = now.roundIndex,
                                                    .throwIndex = now.throwIndex,
                                                    .finishTime = thrown->record.finishTime,
                                                    .replayCount = now.replayCount},
                         thrown->text);
        });
        io.restart();
        io.run_for(kMoment);
        progress.Score(0);
    }
}

void MeasureAll(int port, const std::string& server) {
    std::printf("%-28s %7s %8s %8s %8s %8s %8s\n", "", "answers", "half", "99 %", "all", "MB", "core");
    Measure("nobody else", port, server, [] {});
    Measure("friends for partners", port, server, [&] { // who can't have so many
        constexpr int kPlayers = 70, kPartners = 75;
        Connection connection(port);
        for (int i = 0; i < kPlayers; i++) {
            Player player(connection, engine::Concat("friend ", i));
            for (int partner = 1; partner < kPartners; partner++)
                player.Ask(connection, "FriendOperation",
                           FriendOperationRequest{.friendUserId = std::to_string(partner),
                                                  .operation = FriendOperation::AddFriend});
        }
    });
    Measure("and once they have gone", port, server, [] {});
    Measure("texts that break off", port, server, [&] {
        Connection connection(port);
        for (int i = 0; i < 300; i++)
            connection.Post("UserLogin", "", "{\"data\":\"" + std::string(7'000, 'x'));
    });
    Measure("half a request each", port, server, [&] {
        std::deque<Connection> connections;
        const std::string half =
            engine::Concat("POST ", kRouteFolder, "UserLogin HTTP/1.1\r\nHost: localhost\r\n",
                           "Content-Length: 500000\r\n\r\n", std::string(400'000, 'x'));
        for (int i = 0; i < 900; i++) try {
                connections.emplace_back(port).Write(half);
            } catch (const std::exception&) { // refused, as it should be
            }
        std::this_thread::sleep_for(std::chrono::seconds(3));
    });
    Measure("ties without end", port, server, [&] { TieWithoutEnd(port); });
    Overload(port, server);
    Measure("nobody else, again", port, server, [] {});
}

}

int main(int count, char** words) {
    if (count > 1) return std::fputs(kHelp, stdout), std::string_view(words[1]) == "--help" ? 0 : 2;
    std::signal(SIGPIPE, SIG_IGN);
    UseServerLog();
    const engine::TempFolder folder;
    int ends[2];
    if (pipe(ends) != 0) return 1;
    const pid_t server = fork();
    if (server == 0) {
        Listener listener({.folder = folder.path, .package = engine::Assets::PackageFolder()}, {.port = 0});
        const int port = listener.Port();
        if (write(ends[1], &port, sizeof port) == sizeof port) listener.Run();
        _exit(0);
    }
    close(ends[1]); // so that the end of the server is noticed
    int port = 0;
    const bool isThere = read(ends[0], &port, sizeof port) == sizeof port;
    try {
        if (isThere) MeasureAll(port, std::to_string(server));
    } catch (const std::exception& fault) {
        std::fprintf(stderr, "%s\n", fault.what());
    }
    kill(server, SIGKILL);
    waitpid(server, nullptr, 0);
    return !isThere;
}
