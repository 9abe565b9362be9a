#include "server/rules/DailyChallenge.h"

#include "common/tables/ShopTables.h"
#include "engine/base/Guard.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Judge.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

// ---- rewards

struct PinReward {
    int pins; // that have to fall at least
    EItemType type;
    int count;
};
constexpr PinReward kRewardsOfFree[] = {
    {10, EItemType::Cash, 20}, {8, EItemType::Cash, 5}, {6, EItemType::Coin, 300}, {4, EItemType::Coin, 100}};
constexpr PinReward kRewardsOfBought[] = {
    {10, EItemType::Cash, 60}, {8, EItemType::Cash, 30}, {6, EItemType::Cash, 15}, {4, EItemType::Cash, 8}};

// For a free or a bought try: the best one that this score reaches. Null: none.
const PinReward* RewardFor(int score, bool isFree) {
    for (const PinReward& reward : isFree ? std::span(kRewardsOfFree) : std::span(kRewardsOfBought))
        if (score >= reward.pins) return &reward;
    return nullptr;
}

std::vector<ScoreReward> Describe(std::span<const PinReward> rewards) {
    std::vector<ScoreReward> offer;
    for (const PinReward& reward : rewards) {
        const auto type = reward.type == EItemType::Cash ? ERewardItemType::Cash : ERewardItemType::Coin;
        offer.push_back({reward.pins, {{.type = type, .num = reward.count}}});
    }
    return offer;
}

// ---- tries

constexpr int kFreeTries = 3, kSetsForSale = 3; // each day
constexpr int kTriesInSet = 3;

// What has become of the last try. One that was cut short comes back (GivenBack), unless the one before it
// did. Without a throw, it always does, as if it had never been begun.
enum class TryState { None, Begun, GivenBack, Ended };

struct DailyTries {
    static constexpr const char* kTopic = "daily challenge";
    std::int64_t day = 0;
    int freeLeft = 0, setsBought = 0; // on `day`
    int boughtLeft = 0;

    // ---- the last one that was begun
    int matchId = 0;
    TryState state{};
    std::int64_t begunAt = 0;
    bool isFree = false;
    bool mayComeBack = false; // also after a throw: the try before it wasn't GivenBack
    std::vector<RewardItem> rewards;
    FIELDS(day, freeLeft, boughtLeft, setsBought, matchId, state, begunAt, isFree, mayComeBack, rewards)

    int& Left(bool free) { return free ? freeLeft : boughtLeft; }
};

DailyTries& TriesOf(Visit& visit) {
    DailyTries& tries = visit.Mine<DailyTries>();
    if (tries.day == Today(visit)) return tries; // any other day: a wrong clock may have been set right
    tries.day = Today(visit);
    tries.freeLeft = kFreeTries;
    tries.setsBought = 0;
    return tries;
}

// ---- the challenge of the day

// `count` rows of the table for which `fits` is true, others each day. Throws if there are none.
template <class Row, class Fits>
std::vector<const Row*> OfTheDay(const Visit& visit, int count, const Fits& fits) {
    std::vector<const Row*> rows, chosen;
    for (const Row& row : visit.tables.GetAllData<Row>())
        if (fits(row)) rows.push_back(&row);
    if (rows.empty()) throw engine::Fault("no row suits the challenge of the day");
    for (int i = 0; i < count; i++) {
        const std::size_t apart = std::size_t(i) * rows.size() / std::size_t(count); // all over the table
        chosen.push_back(rows[(std::size_t(Today(visit)) + apart) % rows.size()]);
    }
    return chosen;
}

DailyChallengeCfg Configure(const Visit& visit) {
    constexpr int kBalls = 3;
    const auto isPin = [](const EquipmentData& row) { return row.equipType == EquipType::Pin; };
    const auto isGoodBall = [](const EquipmentData& row) {
        return row.equipType == EquipType::Ball && !row.isPackageBall && row.equipQuality >= EquipQuality::B;
    };
    DailyChallengeCfg config{
        .pinId = OfTheDay<EquipmentData>(visit, 1, isPin)[0]->id,
        .scene = OfTheDay<SceneConfigData>(visit, 1, std::mem_fn(&SceneConfigData::IsOfLadder))[0]->id,
        .shapes = {OfTheDay<PinSolution>(visit, 1, [](auto&) { return true; })[0]->index},
        .feeRewards = Describe(kRewardsOfBought),
        .freeRewards = Describe(kRewardsOfFree),
        .identifierId = kChallengeTriesProduct,
        .productId = "daily_challenge",
    };
    for (const EquipmentData* ball : OfTheDay<EquipmentData>(visit, kBalls, isGoodBall))
        config.ballList.push_back({ball->id, ball->baseLevel});
    return config;
}

ChallengeInfo Describe(const Visit& visit, const DailyTries& tries) {
    return {.payTimesMax = kSetsForSale,
            .payTimes = tries.setsBought,
            .startTime = DayLeft(visit) - kDay,
            .endTime = DayLeft(visit),
            .freeCount = tries.freeLeft,
            .buyCount = tries.boughtLeft,
            .isOpen = true,
            .cfgInfo = Configure(visit)};
}

// ---- routes

// See TryState.
void ReturnCutShortTry(const Visit& visit, DailyTries& tries, bool nothingThrown) {
    const bool isOver = tries.isFree && DayOf(visit, tries.begunAt) != tries.day; // bought ones stay
    if (tries.state != TryState::Begun || isOver) return;
    if (!nothingThrown && !tries.mayComeBack) return;
    const bool isAsBefore = nothingThrown && tries.mayComeBack;
    tries.state = isAsBefore ? TryState::None : TryState::GivenBack;
    tries.Left(tries.isFree)++;
}

// A game that asks has begun anew, has left without a throw, or has lost the reply to a start.
ServerMsg<GetInfoResponse> TellDailyChallenge(Visit& visit, const GetRequest& request) {
    DailyTries& tries = TriesOf(visit);
    ReturnCutShortTry(visit, tries, request.nothingThrown);
    return {.data = Describe(visit, tries)};
}

ServerMsg<StartChallengeRsp> StartDailyChallenge(Visit& visit, const StartChallengeRqst& request) {
    DailyTries& tries = TriesOf(visit);
    if (tries.Left(request.isFree) <= 0) return {EErrorCode::PlayCountLimited};
    tries.Left(request.isFree)--;
    tries.mayComeBack = tries.state != TryState::GivenBack;
    tries.state = TryState::Begun;
    tries.matchId++;
    tries.begunAt = visit.now;
    tries.isFree = request.isFree;
    return {.data = StartChallengeRsp{Describe(visit, tries), tries.matchId}};
}

int MostScoreSince(const Visit& visit, std::int64_t begunAt) {
    constexpr double kSecondsToThrow = 2; // from the start of a try
    const double seconds = SecondsSince(visit, begunAt) - kSecondsToThrow;
    return std::min(kPinCount, MostScore(Scoring::Frames, 1, seconds));
}

ServerMsg<SettleChallengeRsp> SettleDailyChallenge(Visit& visit, const SettleChallengeRqst& request) {
    DailyTries& tries = TriesOf(visit);
    const bool isRepeated = tries.state == TryState::Ended; // the reply was lost, and is given again
    const bool isThisTry = request.matchId == tries.matchId && (tries.state == TryState::Begun || isRepeated);
    const bool isPossible = request.score >= 0 && request.score <= MostScoreSince(visit, tries.begunAt);
    if (!isThisTry || !isPossible) return {EErrorCode::PlayCountLimited};
    if (!isRepeated) {
        tries.state = TryState::Ended;
        tries.rewards.clear();
        if (const PinReward* reward = RewardFor(request.score, tries.isFree))
            tries.rewards.push_back(Give(visit, reward->type, 0, reward->count).value()); // it is money
    }
    return {.data = SettleChallengeRsp{Describe(visit, tries), tries.rewards}};
}

}

// It was paid, so it also comes beyond the day's limit.
ChallengeInfo DeliverTries(Visit& visit) {
    DailyTries& tries = TriesOf(visit);
    tries.boughtLeft += kTriesInSet;
    tries.setsBought++;
    return Describe(visit, tries);
}

static constexpr Route kDailyChallengeRoutes[] = {
    {"DailyChallengeInfo", Kind::Changes, Follow<TellDailyChallenge>},
    {"StartDailyChallenge", Kind::Changes, Follow<StartDailyChallenge>},
    {"SettleDailyChallenge", Kind::Finishes, Follow<SettleDailyChallenge>},
};
Routes DailyChallengeRoutes() { return kDailyChallengeRoutes; }

}
