// What one request costs the servers' thread when very many play: all others wait meanwhile.
#include "common/records/AccountRecords.h"
#include "common/records/ClubRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MatchRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "server/core/Ask.h"
#include "server/core/Servers.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/rules/Times.h"
#include "server/sparring/SparringHall.h"
#include "tools/src/bench/Measures.h"

#include <benchmark/benchmark.h>

using namespace game;
using namespace game::server;

namespace {

constexpr int kPlayers = 20'000, kClubs = 10'000;

// Servers in this process, with so many players and clubs.
struct BusyServer {
    // Each device that signs in becomes a player, and the first ones found a club each. Without a
    // hall, whatever the servers send to a connection is dropped.
    explicit BusyServer(int players = kPlayers, std::function<double()> now = SteadyNow,
                        SparringHall* hall = nullptr)
        : servers({.folder = folder.path,
                   .package = engine::Assets::PackageFolder(),
                   .now = std::move(now),
                   .durability = Durability::Crash},
                  hall ? hall->Among(Nobody()) : Nobody()) {
        servers.store.database.Run("INSERT INTO player (id) VALUES (0)"); // the next ones are 1, 2, 3 …
        for (int i = 0; i < players; i++) SignIn(engine::Concat("device ", i));
        Transaction change(servers.store.database);
        // Device 0 is player 1, so club i belongs to player i + 1. Of 20,000 players the first
        // 10,000 get a club; with no players there are no clubs either. One transaction holds them
        // all.
        for (int i = 0; i < std::min(players, kClubs); i++) {
            Visit visit(servers.store, {i + 1});
            FoundClub(visit, {.name = engine::Concat("Pin pals ", i)}, i + 1);
            visit.Save();
        }
        change.Commit();
    }

    // Takes a payload that is already encrypted, and asks as whoever signed in last. Each request
    // gets the next number.
    std::string Send(std::string_view route, const std::string& payload) {
        const std::string path = engine::Concat(kRouteFolder, route);
        const std::string body =
            engine::WriteJson(RequestParameter{.data = payload, .requestId = ++lastRequest});
        return servers.game.Answer({.path = path, .token = token, .body = body, .address = "http://here"});
    }
    // Asks without a token and keeps the one it gets, so that every later Send speaks for this
    // device.
    void SignIn(const std::string& device) {
        const LoginRequest request{.deviceId = device};
        token = Ask<LoginResponse>(servers.game, "UserLogin", "", ++lastRequest, request).data.value().token;
    }

    // Has to stay above the servers: they get its path when they are built, and must be gone
    // before the folder is.
    engine::TempFolder folder;
    int lastRequest = 0;
    std::string token;
    Servers servers;

private:
    static Wire Nobody() {
        return {.send = [](ConnectionId, std::string) {}, .close = [](ConnectionId) {}};
    }
};

// Built at the first call and then shared, since so many players take long to sign in. What one
// benchmark leaves in it, the next one finds.
BusyServer& Busy() {
    static BusyServer server;
    return server;
}

// The request is encrypted once, before the loop. Each round then takes the wrapping into JSON and
// the server's answer, and the size reported is that of the last answer.
template <class Request>
void MeasureRequest(benchmark::State& state, std::string_view route, const Request& request) {
    BusyServer& server = Busy();
    server.SignIn("device 0"); // whoever has asked before
    const std::string payload = NetMsgHelper::SerializeAndEncrypt(request);
    std::size_t size = 0;
    for (auto _ : state) size = server.Send(route, payload).size();
    state.counters["bytes"] = double(size);
}

}

static void NewAccount(benchmark::State& state) {
    BusyServer& server = Busy();
    int made = 0;
    // Every name has to be new, or no account would be made. The library may call this function
    // several times, and `made` begins at 1 again each time, but the shared server's request
    // number goes on.
    for (auto _ : state)
        server.SignIn(engine::Concat("late ", state.thread_index(), ' ', ++made, ' ', server.lastRequest));
}
BENCHMARK(NewAccount)->Unit(benchmark::kMicrosecond);

#define REQUEST(name, route, ...)                                                                            \
    BENCHMARK_CAPTURE(MeasureRequest, name, route, __VA_ARGS__)->Unit(benchmark::kMicrosecond)
REQUEST(AllOwned, "UserSyncData", SyncDataRequest{});
REQUEST(SearchPlayer, "FriendSearchPlayer", SearchPlayerRequest{.searchName = "Guest 4242"});
// The text occurs in 111 of the clubs' names: those with 77, 770 to 779 and 7700 to 7799.
REQUEST(SearchClub, "SearchClub", SearchClubRequest{.clubName = "pals 77"});

// While a hundred thousand play for them.
static void Rankings(benchmark::State& state) {
    // The library may call this function several times, but the rows may go into the shared server
    // only once.
    static std::once_flag isFull;
    std::call_once(isFull, [] {
        Store& store = Busy().servers.store;
        const int season = SeasonOf(Visit(store, {}));
        // Row 1000 of the league gets 1, 12, 400 and 1000 after the season. Division is whole, so
        // rows 80 to 159 share a 1 in the fourth column, and ten of them each of the values 1 to 8
        // in the third.
        for (const char* fill : {"INSERT INTO league SELECT i, ?, 1 + i % 8, i / 80, i % 600, i FROM each",
                                 "INSERT INTO cups SELECT ?, i, i % 50 FROM each"})
            store.database.Run(
                engine::Concat("WITH RECURSIVE each(i) AS"
                               " (SELECT 1 UNION ALL SELECT i + 1 FROM each WHERE i < 100000) ",
                               fill)
                    .c_str(),
                {season});
    });
    MeasureRequest(state, "RankInfo", RequestPlayer{});
}
BENCHMARK(Rankings)->Unit(benchmark::kMicrosecond);

// The largest request that gets in, made of nothing but values.
static void ManyValues(benchmark::State& state) {
    // 31,001 numbers in 62,021 bytes, before they are encrypted. The text is put together by hand.
    std::string values = "{\"requestPlayer\":[0";
    for (int i = 0; i < 31'000; i++) values += ",1";
    const std::string payload = NetMsgHelper::GetEncryptedData(values + "]}");
    BusyServer& server = Busy();
    for (auto _ : state) server.Send("FriendSearchPlayer", payload);
}
BENCHMARK(ManyValues)->Unit(benchmark::kMicrosecond);

// What the servers do by themselves, ten times a second: all wait for the longest step.
static void Steps(benchmark::State& state, void (*begin)(BusyServer& server)) {
    // Has a server of its own rather than the shared one, since it sets the clock. The hall and
    // `now` are declared first because the server keeps using them until it is gone.
    SparringHall hall([](auto, auto) {});
    double now = SteadyNow();
    BusyServer server(0, [&now] { return now; }, &hall);
    const auto step = [&] {
        // The clock moves by hand, without waiting: 600 steps are a minute for the servers.
        now += 0.1;
        server.servers.game.Step();
        server.servers.match.Step();
        hall.Step(server.servers);
    };
    // A minute passes before `begin`, so that what the servers do at first isn't measured.
    constexpr int kUntilAllIsThere = 600;
    for (int i = 0; i < kUntilAllIsThere; i++) step();
    // What it does isn't timed itself, only how the steps after it cope with what it leaves.
    begin(server);
    Longest longest;
    for (auto _ : state) longest.Run(step);
    state.counters["longest_ms"] = longest.milliseconds;
}
// `begin` becomes a plain function pointer, so a lambda may capture nothing. A comma in it outside
// round brackets would end the macro's argument.
#define STEPS(name, begin)                                                                                   \
    BENCHMARK_CAPTURE(Steps, name, begin)->Unit(benchmark::kMicrosecond)->Iterations(600)

STEPS(Idle, [](BusyServer& server) { server.SignIn("one"); });
// Written straight into the lobby, without accounts: players 1000 to 100,999, all seen at the same
// moment.
STEPS(AfterManyPlayers, [](BusyServer& server) {
    for (int i = 0; i < 100'000; i++)
        server.servers.store.lobby.lastSeen[1000 + i] = server.servers.store.world.now();
});
// 125 players ask 79 partners each, which makes 9,875 requests before the first measured step.
STEPS(FriendRequests, [](BusyServer& server) { // of more than anybody can have as friends
    for (int i = 0; i < 125; i++) {
        server.SignIn(engine::Concat("friend ", i));
        for (int partner = 1; partner < 80; partner++) {
            FriendOperationRequest request{.friendUserId = std::to_string(partner)};
            request.operation = FriendOperation::AddFriend;
            server.Send("FriendOperation", NetMsgHelper::SerializeAndEncrypt(request));
        }
    }
});
// The search has to come first, while there are still coins. Then the wallet is emptied behind its
// back, and the steps meet a search that its player can no longer pay.
STEPS(SpentSearches, [](BusyServer& server) { // over HTTP
    for (int i = 0; i < 300; i++) {
        server.SignIn(engine::Concat("spender ", i));
        server.Send("MatchPlayer", NetMsgHelper::SerializeAndEncrypt(MatchRequest{}));
        Visit visit(server.servers.store, {server.servers.store.PlayerOf(server.token)});
        visit.Mine<Wallet>().coin = 0;
        visit.Save();
    }
});
