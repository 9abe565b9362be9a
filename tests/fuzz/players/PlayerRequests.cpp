// What random players ask the game server.
#include "common/records/EquipmentRecords.h"
#include "server/rules/AllRoutes.h"
#include "tests/fuzz/players/RandomPlayers.h"

namespace game::server {

namespace {

struct Status {
    EErrorCode status{};
    FIELDS(status)
};

// Those between players come more often: they need what others have done.
std::vector<const Route*> EachRoute() {
    constexpr std::string_view kOften[] = {"FriendOperation", "Challenge", "JoinApply", "ClubOperation"};
    constexpr int kTimes = 6;
    std::vector<const Route*> routes;
    for (auto part : AllRoutes())
        for (const Route& route : part)
            routes.insert(routes.end(), HasOne(kOften, route.key) ? kTimes : 1, &route);
    return routes;
}

void Add(Filler::Usual& usual, const char* field, const std::string& value) { usual.emplace(field, value); }
void Add(Filler::Usual& usual, const char* field, int value) { usual.emplace(field, std::to_string(value)); }

}

std::string WithoutHead(std::string request) {
    const std::size_t head = request.find("\"requestPlayer\":{");
    return head == request.npos ? request : request.erase(head, request.find('}', head) + 1 - head);
}

// ---- choosing a request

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

void RandomPlayers::AskAgain(Player& player) {
    if (player.asked.empty()) return;
    Asked asked = player.asked[luck() % player.asked.size()];
    constexpr int kSeldom = 10;
    if (luck() % kSeldom == 0) return Insist(player, std::move(asked));
    if (luck() % 2) asked.number = ++numbers;
    Ask(player, std::move(asked));
}

// ---- asking, and what comes of it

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
    const bool isWell = status == EErrorCode::None;
    tell(engine::Concat(player.name, ": ", asked.route, ' ', asked.number, ' ', WithoutHead(asked.request),
                        " -> ", int(status)));
    Count& count = answered[asked.route];
    count.all++;
    if (isWell) count.well++;

    for (Player& each : players) // all hear of new clubs
        if (&each == &player || asked.route == "CreateClub") each.known.Read(asked.route, text);
    const bool isSignedOut = status == EErrorCode::NetworkError && luck() % 2;
    if (isSignedOut || (asked.route == "UserLogin" && isWell)) return SignIn(player);
    if (asked.route == "Challenge" && isWell) {
        const auto challenge = NetMsgHelper::Deserialize<ServerMsg<ChallengeResponse>>(text);
        if (challenge && challenge->data && !challenge->data->matchUuid.empty() && luck() % 2)
            Play(player, [&](SparringPartner& game) { game.Accept(*challenge->data); });
    }
    const bool isAnswerLost = luck() % 4 == 0;
    if (isAnswerLost) ExpectNoMoneyForRepeating(player, asked);
    constexpr std::size_t kKept = 20;
    player.asked.push_back(std::move(asked));
    if (player.asked.size() > kKept) player.asked.pop_front();
}

void RandomPlayers::ExpectNoMoneyForRepeating(const Player& player, const Asked& asked) {
    const Wallet before = WalletOf(player);
    Answer(player, asked);
    const Wallet after = WalletOf(player);
    Expect(after.coin <= before.coin && after.cash <= before.cash,
           asked.route + " gives money again when it is repeated");
}

// Nobody gets money for ever for asking.
void RandomPlayers::Insist(const Player& player, Asked asked) {
    constexpr int kTimes = 30;
    Wallet before, after; // of the last time
    for (int i = 0; i < kTimes; i++) {
        before = WalletOf(player);
        asked.number = ++numbers;
        Answer(player, asked);
        after = WalletOf(player);
    }
    const bool isMore = after.coin > before.coin || after.cash > before.cash;
    const bool isPaid = after.coin < before.coin || after.cash < before.cash;
    Expect(!isMore || isPaid, asked.route + " gives money again and again");
}

// ---- what requests mostly say

Filler::Usual RandomPlayers::UsualOf(const Player& player) {
    Filler::Usual usual;
    const PlayerId me = IdOf(player);
    Add(usual, "levelId", Visit(servers->store, {me}).Mine<LevelProgress>().highest + 1);
    AddMatches(usual, me);
    AddOffers(usual);
    AddPurchase(usual);
    return usual;
}

void RandomPlayers::AddMatches(Filler::Usual& usual, PlayerId player) {
    const auto addMatch = [&](const std::string& id, const MatchStep& step) {
        Add(usual, "matchUuid", id);
        Add(usual, "uuid", id);
        Add(usual, "roundIndex", step.roundIndex);
        Add(usual, "throwIndex", step.throwIndex);
        Add(usual, "replayCount", step.replayCount);
        Add(usual, "realRoundIndex", step.roundIndex + step.replayCount);
    };
    constexpr int kMostly = 8; // times more often than what is over
    if (const Match* match = servers->match.Playing(player))
        for (int i = 0; i < kMostly; i++) addMatch(match->plan.id, match->Progress().Now());
    const Lobby& lobby = servers->store.lobby;
    for (const auto& [id, match] : lobby.httpMatches) {
        if (!match.plan.Has(player)) continue;
        const auto& side = match.sides[std::size_t(match.plan.SeatOf(player))];
        addMatch(id, side.next.value_or(match.progress.Now()));
    }
    for (const auto& [id, arranged] : lobby.arranged)
        if (arranged.match.Has(player)) Add(usual, "matchUuid", id);
    for (const auto& [id, farewell] : lobby.farewells)
        if (farewell.match.Has(player)) Add(usual, "matchUuid", id);
}

void RandomPlayers::AddOffers(Filler::Usual& usual) const {
    for (const ShopData& row : tables.GetAllData<ShopData>())
        Add(usual, row.shopItemType == ShopItemType::Material ? "shopConfigId" : "id", row.id);
    for (const EquipmentData& row : tables.GetAllData<EquipmentData>())
        if (!row.duration.empty()) Add(usual, "pinId", row.id);
    for (const LimitedPackData& row : tables.GetAllData<LimitedPackData>())
        if (row.purchaseId == 0) Add(usual, "LimitFreeGiftBag.id", row.id);
    for (const AchievementData& row : tables.GetAllData<AchievementData>())
        Add(usual, "achievementId", row.id);
    for (const int type : {0, 1, 2}) Add(usual, "ActivityRewrad.type", type);
    for (const char* field : {"FunplayUploadResult.score", "SettleDailyChallenge.score"})
        for (const int score : {0, 7}) Add(usual, field, score);
    for (const int count : {1, 10}) Add(usual, "count", count);
    for (const int card : {-1, 0, 1}) Add(usual, "cardIndex", card);
}

void RandomPlayers::AddPurchase(Filler::Usual& usual) {
    const Product& product = products[luck() % products.size()];
    const std::string order = engine::Concat("order ", numbers);
    const std::string paid = tables.Find<IdentifierData>(product.paid)->cpAndroid;
    Add(usual, "ShopOrderVerify.type", int(product.type));
    Add(usual, "productId", product.id);
    Add(usual, "identifierId", paid);
    Add(usual, "transactionId", order);
    Add(usual, "receipt", engine::WriteJson(PurchaseData{.orderId = order, .productId = paid}));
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

}
