#include "game/data/managers/UserFeatureManager.h"

#include "common/records/CommonRecords.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace game;

TEST_F(GameWindowTest, FeaturesOpenAsThePlayerGetsOn) {
    UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
    UserFeatureManager& features = UserFeatureManager::Instance();
    ReplyTo("EventLog", EErrorCode::None);
    user.unlcokedInfo.clear();
    features.ResetOnLogin();
    user.isUnlockSystemWork = false;
    bool first = true;
    EXPECT_TRUE(features.TryToUnlock(Features::Club, &first));
    EXPECT_FALSE(first) << "all is open while the server has switched it off";

    user.isUnlockSystemWork = true;
    const auto* condition = FindRow<UnlockConditionData>(int(Features::Club));
    ASSERT_TRUE(condition);
    user.matchCount = condition->matchCount;
    user.loginDay = condition->retentionDay;
    user.maxEloScore = condition->eloScore;
    for (int* part : {&user.matchCount, &user.loginDay, &user.maxEloScore}) {
        (*part)--;
        EXPECT_FALSE(features.TryToUnlock(Features::Club, &first));
        EXPECT_FALSE(first || features.IsUnlocked(Features::Club));
        (*part)++;
    }
    for (bool isFirst : {true, false}) {
        EXPECT_TRUE(features.TryToUnlock(Features::Club, &first));
        EXPECT_EQ(first, isFirst);
    }
    Run(0.5);
    EXPECT_EQ(received.size(), 1u) << "the server is told once";

    EXPECT_FALSE(features.IsUnlocked(Features::ALL_MATCH));
    features.MarkFeature(Features::Torments, true);
    EXPECT_TRUE(features.IsUnlocked(Features::ALL_MATCH)) << "a way to play";
    user.unlcokedInfo = {int(Features::Friends)};
    features.ResetOnLogin();
    EXPECT_TRUE(features.IsUnlocked(Features::Friends));
    EXPECT_FALSE(features.IsUnlocked(Features::Club)) << "the server doesn't know of it";
    EXPECT_FALSE(features.IsUnlocked(Features::ALL_MATCH));
}
