// The levels that players pass alone.
#include "common/records/LevelRecords.h"
#include "common/records/ReportRecords.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class LevelsTest : public NewPlayerTest {
protected:
    int ScoreFor(int level) { return servers->store.tables.Level(level)->completeScore; }
    Answered<PassLevelResponse> End(int level, bool isPassed, int score) {
        return Ask<PassLevelResponse>(
            client, "UploadCheckpoint",
            PassLevelRequest{.levelId = level, .passResult = isPassed, .score = score});
    }
    Answered<PassLevelResponse> Double(int level) { // the reward, for a video
        return Ask<PassLevelResponse>(client, "UploadCheckpointDouble",
                                      DoubleGetLevelRewardRequest{.levelId = level});
    }
};

TEST_F(LevelsTest, AreWonInTheirOrder) {
    EXPECT_EQ(End(1, true, ScoreFor(1)).status, EErrorCode::LevelNotEnough);
    EXPECT_EQ(Double(0).status, EErrorCode::LevelNotEnough);
    EXPECT_EQ(End(0, true, ScoreFor(0) - 1).status, EErrorCode::LevelNotEnough);
    EXPECT_EQ(End(-1, true, 999).status, EErrorCode::LevelNotEnough);
    EXPECT_FALSE(End(0, false, 0).data->rewardItem);
    EXPECT_TRUE(End(0, true, ScoreFor(0)).data->rewardItem);
    EXPECT_EQ(SignIn(client).data->currentLevelId, 0);
}

TEST_F(LevelsTest, PayOnceAndOnceMoreForAVideo) {
    const auto won = End(0, true, ScoreFor(0)).data.value();
    ASSERT_TRUE(won.rewardItem);
    EXPECT_EQ(won.coin + won.cash, me.coin + me.cash + won.rewardItem->num);
    EXPECT_FALSE(End(0, true, ScoreFor(0)).data->rewardItem);
    const auto more = Double(0).data.value();
    EXPECT_EQ(more.coin + more.cash, won.coin + won.cash + won.rewardItem->num);
    EXPECT_EQ(Double(0).status, EErrorCode::RepeatGetReward);
}

TEST_F(LevelsTest, MayBePassedByAVideoEach) {
    End(0, true, ScoreFor(0));
    EXPECT_EQ(End(1, true, 0).status, EErrorCode::LevelNotEnough) << "no video";
    now += 15; // as long as one takes
    Ask<EmptyResponse>(client, "AdLog",
                       VideoEventRequest{.activity = EVideoActivity::VideoButtonClick,
                                         .channel = EVideoChannel::single_unlock_video});
    EXPECT_EQ(End(1, true, 1).status, EErrorCode::LevelNotEnough);
    for (int i = 0; i < 2; i++) EXPECT_EQ(End(1, true, 0).status, EErrorCode::None) << "asked again";
    EXPECT_EQ(End(2, true, 0).status, EErrorCode::LevelNotEnough) << "one for each";
    End(0, true, ScoreFor(0));
    EXPECT_EQ(SignIn(client).data->currentLevelId, 1) << "who plays an earlier one again";
}

// Its games count a level as won by these scores.
TEST_F(LevelsTest, AskForNoMoreThanInVersion1) {
    constexpr int kGoals[] = {21, 22, 23, 34, 35, 47,  26, 38, 38, 50, 51,  63,  43, 41, 54, 54,  69,  81,
                              46, 59, 72, 67, 88, 100, 64, 77, 80, 92, 105, 123, 78, 92, 93, 106, 126, 135};
    for (int level = 0; level < int(std::size(kGoals)); level++)
        EXPECT_LE(servers->store.tables.Level(level)->completeScore, kGoals[level]) << level;
}

}

}
