#include "tests/fuzz/players/RandomPlayers.h"

#include "common/rules/BallAttributes.h"
#include "engine/assets/Assets.h"
#include "server/rules/Clubs.h"
#include "server/rules/Deeds.h"
#include "server/rules/HttpMatches.h"
#include "server/rules/Times.h"
#include "server/store/KeptMatches.h"

namespace game::server {

// ---- the beginning

RandomPlayers::RandomPlayers(std::uint64_t seed)
    : seed(seed), tables(engine::Assets::PackageFolder()), luck(seed) {
    engine::SetLogWatch([this](engine::LogLevel level, const std::string& line) {
        if (level == engine::LogLevel::Error) Expect(false, line);
    });
    constexpr int kFewest = 2, kMore = 5;
    OpenServers();
    FindProducts();
    players.resize(kFewest + luck() % kMore);
    for (std::size_t i = 0; i < players.size(); i++) Welcome(players[i], int(i) + 1);
    if (luck() % 2) { // some know each other
        Visit visit(servers->store, {IdOf(players[0])});
        const ClubId club = FoundClub(visit, {.name = "Pals"}, IdOf(players[0]));
        JoinClub(visit, club, IdOf(players[1]));
        visit.Save();
    }
}

RandomPlayers::~RandomPlayers() { engine::SetLogWatch({}); }

void RandomPlayers::OpenServers() {
    servers.reset();
    const auto forget = [this](ConnectionId connection) {
        for (Player& player : players)
            if (player.connection == connection) player.connection = 0;
    };
    Wire wire{.send = [this](ConnectionId to, std::string text) { frames.emplace_back(to, std::move(text)); },
              .close = forget};
    constexpr int kWithPartners = 4; // one world in so many
    if (seed % kWithPartners == 0) {
        hall.emplace(DoAtOnce);
        wire = hall->Among(std::move(wire));
    }
    servers.emplace(ServerWorld{.folder = folder.path,
                                .package = engine::Assets::PackageFolder(),
                                .now = [this] { return now; },
                                .seed = luck(),
                                .durability = Durability::Crash,
                                .trustsOutsideIds = true,
                                .hasStore = [] { return true; },
                                .hasVideos = [] { return true; }},
                    std::move(wire));
    for (Player& player : players) player.connection = 0;
}

void RandomPlayers::Welcome(Player& player, int number) {
    player.name = engine::Concat("player ", number);
    player.device = engine::Concat("device of ", player.name);
    if (luck() % 2) player.from = engine::Concat("10.0.0.", luck() % 3);
    SignIn(player);
    const bool isNew = luck() % 3 == 0;
    if (isNew) return;
    MakeRich(player);
    SignIn(player);
}

// As if they had played for weeks.
void RandomPlayers::MakeRich(const Player& player) {
    Visit visit(servers->store, {IdOf(player)});
    visit.Mine<Wallet>() = {.coin = 10'000'000, .cash = 100'000};
    visit.Mine<Profile>().matchCount = int(luck() % 60);
    const int rating = int(luck() % 3000);
    visit.Mine<Profile>().eloScore = rating;
    visit.Mine<Deeds>().bestScore = rating;
    visit.Mine<LevelProgress>().highest = int(luck() % 30);
    for (EquipItem& item : visit.Mine<Equipment>().owned) {
        const bool isBest = luck() % 2;
        while (isBest && NextLevel(*tables.Find<EquipmentData>(item.id), item.level)) item.level++;
    }
    for (const UpgradeMaterialData& row : tables.GetAllData<UpgradeMaterialData>())
        Give(visit, EItemType::Material, row.id, 100);
    for (const FragmentData& row : tables.GetAllData<FragmentData>())
        Give(visit, EItemType::Fragment, row.id, 50);
    visit.Save();
}

void RandomPlayers::SignIn(Player& player) {
    player.client = std::make_unique<HttpPlayer>([this]() -> GameServer& { return servers->game; }, tables,
                                                 player.device, 0.2f, luck());
    player.known.Read("UserLogin", engine::WriteJson(player.client->account));
    player.game.reset();
    for (Player& each : players) {
        each.known.Note("userId", player.client->account.userId);
        each.known.Note("inviteCode", player.client->account.inviteData->inviteCode);
    }
}

// ---- time

// In steps of `each` seconds.
void RandomPlayers::Pass(double seconds, double each) {
    tell(engine::Concat(int(seconds), " seconds pass"));
    for (; seconds > 0; seconds -= each) {
        now += each;
        servers->match.Step();
        servers->game.Step();
        if (hall) hall->Step(*servers);
        Receive();
        for (Player& player : players)
            if (player.game) player.game->Step();
    }
}

void RandomPlayers::Jump(double seconds) {
    tell(engine::Concat(int(seconds), " seconds pass at once"));
    now += seconds;
    Pass(1, 0.5);
}

// ---- steps

std::string RandomPlayers::Step(int number) {
    constexpr std::uint64_t kMostSteps = 1'000'000;
    luck = Luck(seed * kMostSteps + std::uint64_t(number)); // whatever was left out before
    Player& player = players[luck() % players.size()];

    // What happens, by a number below 100: the first of these that is higher.
    constexpr int kAsk = 54, kAskAgain = 60, kSend = 74, kSendAgain = 78, kWait = 87, kWaitLong = 90,
                  kPlay = 93, kPlayOverHttp = 97;
    int chosen = int(luck() % 100);
    if (seed % 2 && luck() % 4) { // worlds that are mostly about matches
        const bool isPlaying = servers->match.Playing(IdOf(player));
        chosen = isPlaying ? kAskAgain + int(luck() % (kWaitLong - kAskAgain)) // frames and time
                           : kWaitLong + int(luck() % (kPlay - kWaitLong));    // a match
    }
    if (HttpMatchOf(servers->store, IdOf(player)) && luck() % 3 == 0) chosen = kPlayOverHttp - 1;

    if (chosen < kAsk)
        AskAnything(player);
    else if (chosen < kAskAgain)
        AskAgain(player);
    else if (chosen < kSend)
        SendAnything(player);
    else if (chosen < kSendAgain)
        SendAgain(player);
    else if (chosen < kWait)
        Pass(double(1 + luck() % 8), 0.5);
    else if (chosen < kWaitLong)
        Pass(20, 0.5);
    else if (chosen < kPlay)
        PlayEachOther(player);
    else if (chosen < kPlayOverHttp)
        PlayOverHttp(player);
    else
        MakeTrouble(player);
    Receive();
    return Check();
}

void RandomPlayers::MakeTrouble(Player& player) {
    constexpr double kHour = 3600;
    switch (luck() % 10) {
    case 0:
        if (luck() % 4 == 0) now += kHour * (double(luck() % 100) - 50); // by a clock that is wrong, or was
        tell(engine::Concat("The server begins anew at ", std::int64_t(now)));
        return OpenServers();
    case 1: // shortly before the day ends
        return Jump(double(kDay - std::int64_t(now) % kDay) - double(luck() % 20));
    case 2: // or the season
        return Jump(double(SeasonLeft(Visit(servers->store, {}))) - double(luck() % 20));
    case 3:
        return Jump(kHour * double(1 + luck() % 30));
    case 4:
        tell(player.name + " signs in anew");
        return SignIn(player);
    case 5:
        tell(player.name + " opens another connection");
        player.connection = 0;
        return Connect(player);
    default:
        if (!player.connection) return Connect(player);
        tell(player.name + " loses the connection");
        const ConnectionId lost = player.connection;
        player.connection = 0;
        servers->match.OnClosed(lost);
    }
}

std::string RandomPlayers::End() {
    tell("All go away");
    for (Player& player : players) {
        const ConnectionId connection = player.connection;
        player.connection = 0;
        if (connection) servers->match.OnClosed(connection);
        player.game.reset();
    }
    constexpr double kLong = 900;
    Pass(kLong, 1);
    const Lobby& lobby = servers->store.lobby;
    Expect(lobby.playing.empty(), "Somebody still plays who has gone");
    Expect(lobby.challenges.empty() && lobby.arranged.empty() && lobby.farewells.empty(),
           "A challenge is left");
    Expect(lobby.httpMatches.empty() && lobby.httpSearches.empty(), "A match over HTTP is left");
    Expect(KeptMatches::All(servers->store.database).empty(), "A match is kept for ever");
    return Check();
}

}
