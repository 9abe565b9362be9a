// The daily challenge: one throw at a time, with the balls of the day at its pins.
#include "server/rules/DailyChallenge.h"

#include "common/tables/ShopTables.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Judge.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr int kFreeTries = 3, kBalls = 3;
constexpr int kSetsForSale = 3, kTriesInSet = 3; // on a day
constexpr double kLongest = 600, kReady = 2;     // seconds from the start of a try to its throw

struct Step {
    int pins;
    EItemType type;
    int count;
};
constexpr Step kFree[] = {
    {10, EItemType::Cash, 20}, {8, EItemType::Cash, 5}, {6, EItemType::Coin, 300}, {4, EItemType::Coin, 100}};
constexpr Step kBought[] = {
    {10, EItemType::Cash, 60}, {8, EItemType::Cash, 30}, {6, EItemType::Cash, 15}, {4, EItemType::Cash, 8}};
std::span<const Step> StepsOf(bool isFree) { return isFree ? std::span(kFree) : std::span(kBought); }

enum class TryState { None, Begun, GivenBack, Ended };

struct DailyTries {
    static constexpr const char* kTopic = "daily challenge";
    std::int64_t day = 0;
    int freeLeft = 0, boughtLeft = 0, setsBought = 0;

    // ---- the last one that was begun
    int matchId = 0;
    TryState state{};
    std::int64_t begunAt = 0;
    bool isFree = false, mayComeBack = false;
    std::vector<RewardItem> rewards;
    FIELDS(day, freeLeft, boughtLeft, setsBought, matchId, state, begunAt, isFree, mayComeBack, rewards)

    int& Left(bool free) { return free ? freeLeft : boughtLeft; }
};

DailyTries& TriesOf(Visit& visit) {
    DailyTries& tries = visit.Mine<DailyTries>();
    if (tries.day == Today(visit)) return tries; // any other: a wrong clock may have been set right
    tries.day = Today(visit);
    tries.freeLeft = kFreeTries;
    tries.setsBought = 0;
    return tries;
}

// So many that `fits` lets through, others each day.
template <class Row, class Fits>
std::vector<const Row*> OfTheDay(const Visit& visit, int count, const Fits& fits) {
    std::vector<const Row*> rows, chosen;
    for (const Row& row : visit.tables.GetAllData<Row>())
        if (fits(row)) rows.push_back(&row);
    for (int i = 0; i < count; i++) // from all over the table
        chosen.push_back(
            rows[(std::size_t(Today(visit)) + std::size_t(i) * rows.size() / std::size_t(count)) %
                 rows.size()]);
    return chosen;
}

std::vector<ScoreReward> Rewards(std::span<const Step> steps) {
    std::vector<ScoreReward> offer;
    for (const Step& step : steps) {
        const auto type = step.type == EItemType::Cash ? ERewardItemType::Cash : ERewardItemType::Coin;
        offer.push_back({step.pins, {{.type = type, .num = step.count}}});
    }
    return offer;
}

DailyChallengeCfg Configure(const Visit& visit) {
    const auto isPin = [](const EquipmentData& row) { return row.equipType == EquipType::Pin; };
    const auto isGoodBall = [](const EquipmentData& row) {
        return row.equipType == EquipType::Ball && !row.isPackageBall && row.equipQuality >= EquipQuality::B;
    };
    const auto isOfLadder = [](const SceneConfigData& row) { return row.sceneType == 0; };
    DailyChallengeCfg config{
        .pinId = OfTheDay<EquipmentData>(visit, 1, isPin)[0]->id,
        .scene = OfTheDay<SceneConfigData>(visit, 1, isOfLadder)[0]->id,
        .shapes = {OfTheDay<PinSolution>(visit, 1, [](auto&) { return true; })[0]->index},
        .feeRewards = Rewards(kBought),
        .freeRewards = Rewards(kFree),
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

// Who asks has begun anew, has left without a throw, or has lost the reply to a start. A throw that was cut
// short comes back then, but not again and again until it succeeds, nor a free one of yesterday's.
ServerMsg<GetInfoResponse> TellDailyChallenge(Visit& visit, const GetRequest& request) {
    DailyTries& tries = TriesOf(visit);
    const bool isLeft = !tries.isFree || DayOf(visit, tries.begunAt) == tries.day;
    if (tries.state == TryState::Begun && isLeft && (tries.mayComeBack || request.nothingThrown)) {
        tries.state = request.nothingThrown && tries.mayComeBack ? TryState::None : TryState::GivenBack;
        tries.Left(tries.isFree)++;
    }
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

ServerMsg<SettleChallengeRsp> SettleDailyChallenge(Visit& visit, const SettleChallengeRqst& request) {
    DailyTries& tries = TriesOf(visit);
    const bool isRepeated = tries.state == TryState::Ended; // its reply was lost
    // A wrong clock may have been set right meanwhile.
    const double played = visit.now < tries.begunAt ? kLongest : double(visit.now - tries.begunAt) - kReady;
    if (request.matchId != tries.matchId || (tries.state != TryState::Begun && !isRepeated) ||
        request.score < 0 || request.score > std::min(kPinCount, MostScore(Scoring::Frames, 1, played)))
        return {EErrorCode::PlayCountLimited};
    if (!isRepeated) {
        tries.state = TryState::Ended;
        tries.rewards.clear();
        const auto steps = StepsOf(tries.isFree);
        const auto reached =
            std::ranges::find_if(steps, [&](const Step& step) { return request.score >= step.pins; });
        if (reached != steps.end())
            tries.rewards.push_back(Give(visit, reached->type, 0, reached->count).value());
    }
    return {.data = SettleChallengeRsp{Describe(visit, tries), tries.rewards}};
}

}

// Also beyond the day's limit: it has been paid.
ChallengeInfo DeliverTries(Visit& visit) {
    DailyTries& tries = TriesOf(visit);
    tries.boughtLeft += kTriesInSet;
    tries.setsBought++;
    return Describe(visit, tries);
}

Routes DailyChallengeRoutes() {
    static constexpr Route routes[] = {
        {"DailyChallengeInfo", Kind::Changes, Follow<TellDailyChallenge>},
        {"StartDailyChallenge", Kind::Changes, Follow<StartDailyChallenge>},
        {"SettleDailyChallenge", Kind::Finishes, Follow<SettleDailyChallenge>},
    };
    return routes;
}

}
