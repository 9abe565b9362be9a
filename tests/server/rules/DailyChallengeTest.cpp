// One throw at other pins each day, with a few tries.
#include "common/records/PurchaseRecords.h"
#include "server/rules/Times.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class DailyChallengeTest : public NewPlayerTest {
protected:
    static constexpr double kThrow = 10; // seconds, more than one takes

    ChallengeInfo Info(bool nothingThrown = false) {
        return Ask<GetInfoResponse>(client, "DailyChallengeInfo", GetRequest{.nothingThrown = nothingThrown})
            .data.value();
    }
    Answered<StartChallengeRsp> Begin(bool isFree = true) {
        return Ask<StartChallengeRsp>(client, "StartDailyChallenge", StartChallengeRqst{.isFree = isFree});
    }
    Answered<SettleChallengeRsp> Settle(int match, int score) {
        return Ask<SettleChallengeRsp>(client, "SettleDailyChallenge",
                                       SettleChallengeRqst{.isFree = true, .score = score, .matchId = match});
    }
    int Throw(int score) { // returns what it wins
        const int match = Begin().data->matchId;
        now += kThrow;
        const auto won = Settle(match, score).data->rewardItems;
        return won.empty() ? 0 : won[0].num;
    }
    std::int64_t Cash() { return Owned(client).cash; }
};

TEST_F(DailyChallengeTest, OffersOtherPinsBallsAndALaneEachDay) {
    for (int day = 0; day < 30; day++, now += kDay) {
        const ChallengeInfo info = Info();
        const DailyChallengeCfg& config = info.cfgInfo.value();
        EXPECT_TRUE(info.isOpen);
        EXPECT_EQ(info.endTime, ClockDayLeft(std::int64_t(now)));
        EXPECT_EQ(config.ballList.size(), 3);
        for (int shape : config.shapes) EXPECT_TRUE(servers->store.tables.Find<PinSolution>(shape));
        now += kDay;
        EXPECT_NE(config.shapes, Info().cfgInfo->shapes);
        now -= kDay;
    }
}

TEST_F(DailyChallengeTest, BeginsAnewAtThePlayersMidnight) {
    constexpr std::int64_t kHour = 3600;
    aheadOfUtc = 8 * kHour;
    now += double(ClockDayLeft(std::int64_t(now)) + 15 * kHour); // 23:00 at home
    EXPECT_EQ(Info().endTime, kHour);
    for (int i = 0; i < 3; i++) Throw(5);
    EXPECT_EQ(Begin().status, EErrorCode::PlayCountLimited);
    now += kHour;
    EXPECT_EQ(Begin().status, EErrorCode::None);
}

TEST_F(DailyChallengeTest, PaysTheBestStepThatWasReached) {
    const std::vector<ScoreReward> steps = Info().cfgInfo->freeRewards;
    EXPECT_EQ(Throw(9), steps[1].rewardItems[0].num);
    EXPECT_EQ(Throw(steps.back().score - 1), 0);
    EXPECT_EQ(Throw(10), steps[0].rewardItems[0].num);
    EXPECT_EQ(Begin().status, EErrorCode::PlayCountLimited);
    EXPECT_EQ(Begin(false).status, EErrorCode::PlayCountLimited);
    now += kDay;
    EXPECT_EQ(Begin().status, EErrorCode::None);
}

TEST_F(DailyChallengeTest, PaysOnceWhateverIsLostOrRepeated) {
    const int tries = Info().freeCount;
    const auto begun = Begin();
    const auto again =
        Repeat<StartChallengeRsp>(client, "StartDailyChallenge", StartChallengeRqst{.isFree = true});
    EXPECT_EQ(again.data->matchId, begun.data->matchId);
    EXPECT_EQ(again.data->freeCount, tries - 1);
    now += kThrow;
    const auto before = Cash();
    const int won = Settle(begun.data->matchId, 10).data->rewardItems.at(0).num;
    Open();
    const auto repeated = Settle(begun.data->matchId, 10); // the player has asked for it anew
    EXPECT_EQ(repeated.data->rewardItems.at(0).num, won);
    EXPECT_EQ(Cash(), before + won);
    EXPECT_EQ(Info().freeCount, tries - 1);
}

TEST_F(DailyChallengeTest, TakesNoResultThatNobodyCanHaveThrown) {
    const auto before = Cash();
    EXPECT_NE(Settle(0, 10).status, EErrorCode::None) << "none was begun";
    const int match = Begin().data->matchId;
    EXPECT_NE(Settle(match, 10).status, EErrorCode::None) << "at once";
    now += kThrow;
    for (auto [id, score] : {std::pair(match, 11), {match, -1}, {match + 1, 10}, {match - 1, 10}})
        EXPECT_NE(Settle(id, score).status, EErrorCode::None) << id << ' ' << score;
    EXPECT_EQ(Cash(), before);
}

TEST_F(DailyChallengeTest, GivesBackAThrowThatWasCutShortOnce) {
    const int tries = Info().freeCount;
    const int match = Begin().data->matchId;
    now += kThrow;
    EXPECT_EQ(Info().freeCount, tries);
    EXPECT_NE(Settle(match, 10).status, EErrorCode::None) << "it has been given back";
    Begin();
    EXPECT_EQ(Info().freeCount, tries - 1);
    Begin();
    EXPECT_EQ(Info().freeCount, tries - 1) << "that is another one";
    for (int i = 0; i < 3; i++) {
        EXPECT_EQ(Info(true).freeCount, tries - 1) << "who only looks at the lane loses nothing";
        Begin();
    }
}

TEST_F(DailyChallengeTest, KeepsTriesThatWereBought) {
    OpenWithStore();
    const PurchaseVerifyRequest paid{
        .identifierId = "lanecrest.tries.3",
        .receipt = engine::WriteJson(PurchaseData{"order", "game", "lanecrest.tries.3"}),
        .transactionId = "order",
        .type = PurchaseType::DailyChallenge};
    const auto bought = Ask<PurchaseVerifyResponse>(client, "ShopOrderVerify", paid).data->challengeInfo;
    EXPECT_EQ(bought->buyCount, 3);
    EXPECT_EQ(bought->payTimes, 1);
    now += 2 * kDay;
    EXPECT_EQ(Info().buyCount, 3);
    EXPECT_EQ(Info().payTimes, 0);
    EXPECT_EQ(Begin(false).data->buyCount, 2);
    now += kDay;
    EXPECT_EQ(Info().buyCount, 3) << "the throw was cut short";
}

TEST_F(DailyChallengeTest, AClockThatWasWrongForAWhileStopsNothing) {
    const int tries = Info().freeCount;
    now += 90 * kDay;
    for (int i = 0; i < tries; i++) Begin();
    EXPECT_EQ(Begin().status, EErrorCode::PlayCountLimited);
    now -= 90 * kDay;
    EXPECT_GT(Throw(10), 0);
}

TEST_F(DailyChallengeTest, CountsAThrowThatPassesMidnight) {
    const auto goToMidnight = [this] { now += double(ClockDayLeft(std::int64_t(now)) - 3); };
    goToMidnight();
    const int tries = Info().freeCount;
    const int match = Begin().data->matchId;
    now += kThrow;
    const auto settled = Settle(match, 10);
    EXPECT_FALSE(settled.data->rewardItems.empty());
    EXPECT_EQ(settled.data->freeCount, tries);

    for (const bool nothingThrown : {false, true}) {
        goToMidnight();
        Begin();
        now += kThrow;
        EXPECT_EQ(Info(nothingThrown).freeCount, tries) << "yesterday's doesn't come on top";
    }
}

}

}
