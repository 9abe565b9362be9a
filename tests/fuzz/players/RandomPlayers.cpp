#include "tests/fuzz/players/RandomPlayers.h"

#include "common/records/EquipmentRecords.h"
#include "common/rules/BallAttributes.h"
#include "common/wire/PlainFrames.h"
#include "engine/assets/Assets.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Clubs.h"
#include "server/rules/Deeds.h"
#include "server/rules/Friends.h"
#include "server/rules/HttpMatches.h"
#include "server/rules/HttpProgress.h"
#include "server/rules/Times.h"
#include "server/store/KeptMatches.h"
#include "tools/src/load/Frames.h"

namespace game::server {

namespace {

struct Status {
    EErrorCode status{};
    FIELDS(status)
};

bool Has(const auto& list, const auto& item) { return std::ranges::find(list, item) != std::end(list); }

std::string WithoutHead(std::string request) {
    const std::size_t head = request.find("\"requestPlayer\":{");
    return head == request.npos ? request : request.erase(head, request.find('}', head) + 1 - head);
}

// Those between players come more often: they need what others have done.
std::vector<const Route*> EachRoute() {
    constexpr std::string_view kOften[] = {"FriendOperation", "Challenge", "JoinApply", "ClubOperation"};
    constexpr int kTimes = 6;
    std::vector<const Route*> routes;
    for (auto part : AllRoutes())
        for (const Route& route : part)
            routes.insert(routes.end(), Has(kOften, route.key) ? kTimes : 1, &route);
    return routes;
}

}

RandomPlayers::RandomPlayers(std::uint64_t seed)
    : seed(seed), tuning(engine::Assets::PackageFolder()), tables(engine::Assets::PackageFolder()),
      luck(seed) {
    engine::SetLogWatch([this](engine::LogLevel level, const std::string& line) {
        if (level == engine::LogLevel::Error) Expect(false, line);
    });
    constexpr int kFewest = 2, kMore = 5;
    Open();
    FindProducts();
    players.resize(kFewest + luck() % kMore);
    for (Player& player : players) {
        player.name = engine::Concat("player ", &player - players.data() + 1);
        player.device = engine::Concat("device of ", player.name);
        if (luck() % 2) player.from = engine::Concat("10.0.0.", luck() % 3);
        SignIn(player);
        if (luck() % 3 == 0) continue; // a new one
        Visit visit(servers->store, {IdOf(player)});
        visit.Mine<Wallet>() = {.coin = 10'000'000, .cash = 100'000};
        visit.Mine<Profile>().matchCount = int(luck() % 60);
        visit.Mine<Profile>().eloScore = visit.Mine<Deeds>().bestScore = int(luck() % 3000);
        visit.Mine<LevelProgress>().highest = int(luck() % 30);
        for (EquipItem& item : visit.Mine<Equipment>().owned)
            if (luck() % 2)
                while (NextLevel(*tables.Find<EquipmentData>(item.id), item.level)) item.level++;
        for (const UpgradeMaterialData& row : tables.GetAllData<UpgradeMaterialData>())
            Give(visit, EItemType::Material, row.id, 100);
        for (const FragmentData& row : tables.GetAllData<FragmentData>())
            Give(visit, EItemType::Fragment, row.id, 50);
        visit.Save();
        SignIn(player);
    }
    if (luck() % 2) { // some know each other
        Visit visit(servers->store, {IdOf(players[0])});
        const ClubId club = FoundClub(visit, {.name = "Pals"}, IdOf(players[0]));
        JoinClub(visit, club, IdOf(players[1]));
        visit.Save();
    }
}

RandomPlayers::~RandomPlayers() { engine::SetLogWatch({}); }

void RandomPlayers::Open() {
    servers.reset();
    Wire wire{.send = [this](ConnectionId to, std::string text) { frames.emplace_back(to, std::move(text)); },
              .close =
                  [this](ConnectionId connection) {
                      for (Player& player : players)
                          if (player.connection == connection) player.connection = 0;
                  }};
    constexpr int kWithPartners = 4; // one world in so many
    if (seed % kWithPartners == 0) {
        hall.emplace(engine::Assets::PackageFolder(), [](auto job, auto done) {
            job();
            done();
        });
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

void RandomPlayers::Connect(Player& player) {
    if (player.connection) return;
    player.connection = ++lastConnection;
    servers->match.OnOpened(player.connection, player.client->token, player.from);
}

void RandomPlayers::Receive() {
    while (!frames.empty()) {
        const auto [to, text] = std::move(frames.front());
        frames.pop_front();
        const auto player = std::ranges::find(players, to, &Player::connection);
        if (player == players.end()) continue;
        const auto frame = NetMsgHelper::Deserialize<ResponseWrapper>(NetMsgHelper::FromPlainFrame(text));
        if (!frame) {
            Expect(false, "A frame can't be read");
            continue;
        }
        answered[frame->action][1] += frame->status == EErrorCode::None;
        player->known.Read(frame->action, NetMsgHelper::GetDecryptedData(frame->data.value_or("")));
        if (player->game) player->game->OnFrame(*frame);
    }
}

// ---- time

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

// ---- requests

std::string RandomPlayers::Answer(const Player& player, const Asked& asked) {
    const std::string path = engine::Concat(kRouteFolder, asked.route);
    const std::string body = engine::WriteJson(
        RequestParameter{.data = NetMsgHelper::GetEncryptedData(asked.request), .requestId = asked.number});
    return NetMsgHelper::GetDecryptedData(servers->game.Answer({.path = path,
                                                                .token = player.client->token,
                                                                .body = body,
                                                                .address = "http://here",
                                                                .from = player.from}));
}

void RandomPlayers::Ask(Player& player, Asked asked) {
    const std::string text = Answer(player, asked);
    const auto status = NetMsgHelper::Deserialize<Status>(text).value_or(Status{EErrorCode::Unknow}).status;
    tell(engine::Concat(player.name, ": ", asked.route, ' ', asked.number, ' ', WithoutHead(asked.request),
                        " -> ", int(status)));
    auto& [all, well] = answered[asked.route];
    all++;
    well += status == EErrorCode::None;
    for (Player& each : players) // all hear of new clubs
        if (&each == &player || asked.route == "CreateClub") each.known.Read(asked.route, text);
    const bool isSignedOut = status == EErrorCode::NetworkError && luck() % 2;
    if (isSignedOut || (asked.route == "UserLogin" && status == EErrorCode::None)) return SignIn(player);
    if (asked.route == "Challenge" && status == EErrorCode::None) {
        const auto challenge = NetMsgHelper::Deserialize<ServerMsg<ChallengeResponse>>(text);
        if (challenge && challenge->data && !challenge->data->matchUuid.empty() && luck() % 2)
            Play(player, [&](SparringPartner& game) { game.Accept(*challenge->data); });
    }
    if (luck() % 4 == 0) { // its answer was lost
        const Wallet before = WalletOf(player);
        Answer(player, asked);
        const Wallet after = WalletOf(player);
        Expect(after.coin <= before.coin && after.cash <= before.cash,
               asked.route + " gives money again when it is repeated");
    }
    constexpr std::size_t kKept = 20;
    player.asked.push_back(std::move(asked));
    if (player.asked.size() > kKept) player.asked.pop_front();
}

void RandomPlayers::AskAnything(Player& player) {
    static const std::vector<const Route*> routes = EachRoute();
    const Route& route = *routes[luck() % routes.size()];
    Filler filler(route.key, player.known, UsualOf(player), luck);
    std::string request = route.rule.sample(filler);
    if (route.key == std::string_view("EquipmentApplyBall") && luck() % 2) request = BallsOf(player);
    Ask(player, {.route = route.key, .request = std::move(request), .number = ++numbers});
}

std::string RandomPlayers::BallsOf(const Player& player) {
    EquipBallRequest request;
    request.equipUuid = Visit(servers->store, {IdOf(player)}).Mine<Equipment>().ballsInUse;
    std::ranges::rotate(request.equipUuid, request.equipUuid.begin() + 1);
    return engine::WriteJson(request);
}

void RandomPlayers::FindProducts() {
    for (const GiftData& row : tables.GetAllData<GiftData>())
        if (row.costType == CostType::CP)
            products.push_back({PurchaseType::ShopPackage, engine::Concat(row.id, "-0"), row.cost});
    for (const ShopData& row : tables.GetAllData<ShopData>())
        if (row.costType == CostType::CP)
            products.push_back({PurchaseType::Cash, std::to_string(row.id), row.cost});
    for (const LimitedPackData& row : tables.GetAllData<LimitedPackData>())
        if (row.purchaseId > 0)
            products.push_back({PurchaseType::LimitGiftBag, std::to_string(row.id), row.purchaseId});
    for (const TournamentConfigData& row : tables.GetAllData<TournamentConfigData>())
        if (row.entryFeeType == CostType::CP)
            products.push_back({PurchaseType::Tournament, "", row.entryFee});
    for (const IdentifierData& row : tables.GetAllData<IdentifierData>())
        if (row.IsSubscription()) products.push_back({PurchaseType::Subscription, "", row.id});
    products.push_back({PurchaseType::Placard, "", kSeasonPassProduct});
    products.push_back({PurchaseType::DailyChallenge, "", kChallengeTriesProduct});
    products.push_back({PurchaseType::ClubBox, "", kClubChestProduct});
}

// Nobody gets money for ever for asking.
void RandomPlayers::Insist(Player& player, Asked asked) {
    constexpr int kTimes = 30;
    Wallet before, after;
    for (int i = 0; i < kTimes; i++) {
        before = WalletOf(player);
        asked.number = ++numbers;
        Answer(player, asked);
        after = WalletOf(player);
    }
    const bool isMore = after.coin > before.coin || after.cash > before.cash,
               isPaid = after.coin < before.coin || after.cash < before.cash;
    Expect(!isMore || isPaid, asked.route + " gives money again and again");
}

void RandomPlayers::AskAgain(Player& player) {
    if (player.asked.empty()) return;
    Asked asked = player.asked[luck() % player.asked.size()];
    constexpr int kSeldom = 10;
    if (luck() % kSeldom == 0) return Insist(player, std::move(asked));
    if (luck() % 2) asked.number = ++numbers;
    Ask(player, std::move(asked));
}

// ---- frames

// What most requests would say now.
Filler::Usual RandomPlayers::UsualOf(const Player& player) {
    const PlayerId me = IdOf(player);
    Filler::Usual usual;
    const auto set = [&](const char* field, const auto& value) {
        if constexpr (std::is_integral_v<std::decay_t<decltype(value)>>)
            usual.emplace(field, std::to_string(value));
        else
            usual.emplace(field, value);
    };
    const auto setMatch = [&](const std::string& id, const MatchStep& step) {
        set("matchUuid", id);
        set("uuid", id);
        set("roundIndex", step.roundIndex);
        set("throwIndex", step.throwIndex);
        set("replayCount", step.replayCount);
        set("realRoundIndex", step.roundIndex + step.replayCount);
    };
    set("levelId", Visit(servers->store, {me}).Mine<LevelProgress>().highest + 1);
    const Lobby& lobby = servers->store.lobby;
    constexpr int kMostly = 8; // times more often than what is over
    if (const Match* match = servers->match.Playing(me))
        for (int i = 0; i < kMostly; i++) setMatch(match->plan.id, match->Progress().Now());
    for (auto& [id, match] : lobby.httpMatches)
        if (match.plan.Has(me))
            setMatch(id, match.sides[std::size_t(match.plan.SeatOf(me))].next.value_or(match.progress.Now()));
    for (auto& [id, arranged] : lobby.arranged)
        if (arranged.match.Has(me)) set("matchUuid", id);
    for (auto& [id, farewell] : lobby.farewells)
        if (farewell.match.Has(me)) set("matchUuid", id);
    for (const ShopData& row : tables.GetAllData<ShopData>())
        set(row.shopItemType == ShopItemType::Material ? "shopConfigId" : "id", row.id);
    for (const EquipmentData& row : tables.GetAllData<EquipmentData>())
        if (!row.duration.empty()) set("pinId", row.id);
    for (const LimitedPackData& row : tables.GetAllData<LimitedPackData>())
        if (row.purchaseId == 0) set("LimitFreeGiftBag.id", row.id);
    for (const AchievementData& row : tables.GetAllData<AchievementData>()) set("achievementId", row.id);
    for (const int type : {0, 1, 2}) set("ActivityRewrad.type", type);
    for (const char* field : {"FunplayUploadResult.score", "SettleDailyChallenge.score"})
        for (const int score : {0, 7}) set(field, score);
    for (const int count : {1, 10}) set("count", count);
    for (const int card : {-1, 0, 1}) set("cardIndex", card);

    const Product& product = products[luck() % products.size()];
    const std::string order = engine::Concat("order ", numbers),
                      paid = tables.Find<IdentifierData>(product.paid)->cpAndroid;
    set("ShopOrderVerify.type", int(product.type));
    set("productId", product.id);
    set("identifierId", paid);
    set("transactionId", order);
    set("receipt", engine::WriteJson(PurchaseData{.orderId = order, .productId = paid}));
    return usual;
}

void RandomPlayers::Send(Player& player, const RequestWrapper& frame) {
    Connect(player);
    answered[frame.action][0]++;
    std::string text = engine::WriteJson(frame);
    if (luck() % 4 == 0) text = NetMsgHelper::ToPlainFrame(std::move(text));
    servers->match.OnReceived(player.connection, text);
    constexpr std::size_t kKept = 30;
    player.sent.push_back(frame);
    if (player.sent.size() > kKept) player.sent.pop_front();
}

void RandomPlayers::SendAnything(Player& player) {
    static const auto kTypes = [] {
        constexpr EMessageType kEnds[] = {EMessageType::MatchSearch, EMessageType::LeaveMatch};
        std::vector<EMessageType> types;
        constexpr int kTimes = 4; // of all that don't end a match
        for (int type = 0; type <= int(EMessageType::SendMessage); type++)
            if (SampleOfFrame(EMessageType(type)))
                types.insert(types.end(), Has(kEnds, EMessageType(type)) ? 1 : kTimes, EMessageType(type));
        return types;
    }();
    const EMessageType type = kTypes[luck() % kTypes.size()];
    Filler filler(GetString(type), player.known, UsualOf(player), luck);
    const std::string json = SampleOfFrame(type)(filler);
    tell(engine::Concat(player.name, ": frame ", GetString(type), ' ', WithoutHead(json)));
    Send(player,
         {.action = GetString(type), .requestId = ++numbers, .data = NetMsgHelper::GetEncryptedData(json)});
}

void RandomPlayers::SendAgain(Player& player) {
    if (player.sent.empty()) return;
    const RequestWrapper frame = player.sent[luck() % player.sent.size()];
    tell(engine::Concat(player.name, ": frame ", frame.action, ' ',
                        WithoutHead(NetMsgHelper::GetDecryptedData(frame.data)), " again"));
    Send(player, frame);
}

void RandomPlayers::Play(Player& player, const std::function<void(SparringPartner&)>& begin) {
    Connect(player);
    constexpr float kError = 0.2f;
    player.game = std::make_unique<SparringPartner>(
        tables, player.client->account, Bowler(tables, tuning, kError, Luck(luck())),
        SparringPartner::Outside{[this] { return now; },
                                 [this, &player](const RequestWrapper& request) { Send(player, request); },
                                 [](auto job, auto done) {
                                     job();
                                     done();
                                 }});
    tell(player.name + " plays a match");
    begin(*player.game);
}

void RandomPlayers::PlayEachOther(Player& player) {
    constexpr EMatchType kTypes[] = {EMatchType::Solo, EMatchType::Solo, EMatchType::Tournament,
                                     EMatchType::BigWin};
    const EMatchType type = kTypes[luck() % std::size(kTypes)];
    for (Player* each : {&player, &players[luck() % players.size()]}) {
        if (servers->match.Playing(IdOf(*each)) && luck() % 8) continue; // seldom begins another one
        if (type == EMatchType::Tournament)
            Ask(*each, {.route = "MatchEnterTournament", .request = "{}", .number = ++numbers});
        Play(*each, [&](SparringPartner& game) {
            game.Search({.matchType = type,
                         .tournamentUuid = each->known.For("tournamentInfo.uuid", luck).value_or(""),
                         .betCoin = 1000});
        });
    }
}

void RandomPlayers::PlayOverHttp(Player& player) {
    HttpPlayer& client = *player.client;
    const auto count = [this](const char* route, const auto& answer) {
        answered[route][0]++;
        answered[route][1] += answer.status == EErrorCode::None;
    };
    const HttpMatch* match = HttpMatchOf(servers->store, IdOf(player));
    tell(engine::Concat(player.name, match ? " plays on" : " looks for a match", " over HTTP"));
    if (!match || match->plan.id != client.match.uuid) {
        for (Player& each : players)
            if (!servers->match.Playing(IdOf(each))) count("MatchPlayer", each.client->Search());
        Pass(1, 1);
        return count("MatchPlayer", client.Search());
    }
    const auto next = match->sides[std::size_t(match->plan.SeatOf(IdOf(player)))].next;
    client.round = next.value_or(match->progress.Now()).roundIndex;
    client.thrown = next.value_or(match->progress.Now()).throwIndex;
    client.replay = next.value_or(match->progress.Now()).replayCount;
    if (!next) return count("BattleGetOpponentThrowData", client.Fetch(1));
    count("BattleThrowBegin", client.Enter());
    Pass(5, 1);
    if (HttpMatchOf(servers->store, IdOf(player)))
        client.scores =
            ScoresOf(*HttpMatchOf(servers->store, IdOf(player)), match->plan.SeatOf(IdOf(player)));
    count("BattleRoundThrow", client.Upload(client.Throw(), luck() % 8 == 0));
}

// ---- what happens to all

void RandomPlayers::Trouble(Player& player) {
    constexpr double kHour = 3600;
    switch (luck() % 10) {
    case 0:
        if (luck() % 4 == 0) now += kHour * (double(luck() % 100) - 50); // by a clock that is wrong, or was
        tell(engine::Concat("The server begins anew at ", std::int64_t(now)));
        return Open();
    case 1:
        return Jump(double(kDay - std::int64_t(now) % kDay) - double(luck() % 20));
    case 2:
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
        servers->match.OnClosed(std::exchange(player.connection, 0));
    }
}

std::string RandomPlayers::Step(int number) {
    constexpr std::uint64_t kMostSteps = 1'000'000;
    luck = Luck(seed * kMostSteps + std::uint64_t(number)); // whatever was left out before
    Player& player = players[luck() % players.size()];
    int kind = int(luck() % 100);
    if (seed % 2 && luck() % 4) // worlds that are mostly about matches
        kind = servers->match.Playing(IdOf(player)) ? 60 + int(luck() % 30) : 90 + int(luck() % 3);
    if (HttpMatchOf(servers->store, IdOf(player)) && luck() % 3 == 0) kind = 96;
    if (kind < 54)
        AskAnything(player);
    else if (kind < 60)
        AskAgain(player);
    else if (kind < 74)
        SendAnything(player);
    else if (kind < 78)
        SendAgain(player);
    else if (kind < 87)
        Pass(double(1 + luck() % 8), 0.5);
    else if (kind < 90)
        Pass(20, 0.5);
    else if (kind < 93)
        PlayEachOther(player);
    else if (kind < 97)
        PlayOverHttp(player);
    else
        Trouble(player);
    Receive();
    return Check();
}

// ---- what must always hold

std::string RandomPlayers::Check() {
    Visit visit(servers->store, {});
    for (const Player& player : players) CheckPlayer(visit, IdOf(player));
    return fault;
}

void RandomPlayers::CheckPlayer(Visit& visit, PlayerId player) {
    const std::string who = engine::Concat("Player ", player, ' ');
    const Wallet& wallet = visit.Of<Wallet>(player);
    Expect(wallet.coin >= 0 && wallet.cash >= 0, who + "has a debt");
    const Equipment& equipment = visit.Of<Equipment>(player);
    for (const EquipItem& item : equipment.owned)
        Expect(item.exp >= 0 && std::ranges::count(equipment.owned, item.id, &EquipItem::id) == 1,
               who + "has less than nothing of a ball, or one twice");
    for (const MaterialItem& item : equipment.materials)
        Expect(item.num >= 0, who + "has less than nothing of a material");
    for (const FragmentSingleItem& item : equipment.fragments)
        Expect(item.exp >= 0, who + "has less than nothing of a ball's parts");
    for (const std::string& ball : equipment.ballsInUse)
        Expect(std::ranges::count(equipment.ballsInUse, ball) == 1 &&
                   std::ranges::count(equipment.owned, ball, &EquipItem::uuid) == 1,
               who + "uses a ball twice, or somebody else's");

    Expect(!servers->match.Playing(player) || !HttpMatchOf(servers->store, player),
           who + "plays two matches");

    const FriendCircle& circle = visit.Of<FriendCircle>(player);
    for (PlayerId other : circle.friends)
        Expect(other != player && Has(visit.Of<FriendCircle>(other).friends, player) &&
                   std::ranges::count(circle.friends, other) == 1,
               who + "is a friend on one side only");
    for (PlayerId other : circle.requests)
        Expect(Has(visit.Of<FriendCircle>(other).asked, player) && !Has(circle.friends, other),
               who + "was asked by somebody who doesn't know");

    if (const ClubId id = visit.Of<Membership>(player).club) {
        Club& club = visit.Of<Club>(id);
        Expect(club.Seat(player), who + "is in a club that doesn't know");
        Expect(std::ranges::count(club.members, EClubPosition::Preside, &ClubSeat::position) == 1,
               "A club has no president, or two");
        for (const ClubSeat& seat : club.members)
            Expect(visit.Of<Membership>(seat.player).club == id, "A club has a member who doesn't know");
    }
}

std::string RandomPlayers::End() {
    tell("All go away");
    for (Player& player : players) {
        if (player.connection) servers->match.OnClosed(std::exchange(player.connection, 0));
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
