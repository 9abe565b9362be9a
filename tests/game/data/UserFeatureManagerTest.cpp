/*
 * Checks when UserFeatureManager opens a feature for a player, and when it closes one again. The
 * conditions come from the UnlockConditionData row of the feature and are compared with the counts
 * in UserInfoKeeper, which the tests set directly. What has been opened is held by the manager
 * until ResetOnLogin rebuilds it from the server's list.
 */
#include "game/data/managers/UserFeatureManager.h"

#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace game;

namespace {

// A newcomer, for whom features open step by step.
class UserFeatureManagerTest : public GameWindowTest {
protected:
    UserFeatureManagerTest() {
        ReplyTo("EventLog", EErrorCode::None);
        SignIn({});
        // While this is off, everything counts as open, and the tests of closed features would
        // mean nothing.
        user.isUnlockSystemWork = true;
    }
    void SignIn(std::vector<int> unlocked) { // as the server knows them
        user.unlcokedInfo = std::move(unlocked);
        features.ResetOnLogin();
    }
    // Whether it is open now, and whether that is news.
    std::pair<bool, bool> TryClub() {
        // Starts as true, so that kClosed also proves that the manager sets it to false for a
        // closed feature.
        bool isFirst = true;
        const bool isOpen = features.TryToUnlock(Features::Club, &isFirst);
        return {isOpen, isFirst};
    }
    static inline const std::pair kClosed{false, false}, kOpenedNow{true, true}, kOpen{true, false};

    UserInfoKeeper& user = Player();
    UserFeatureManager& features = UserFeatureManager::Instance();
};

}

TEST_F(UserFeatureManagerTest, OpensAFeatureOnceAllItsConditionsAreMet) {
    const auto& condition = RowOf<UnlockConditionData>(int(Features::Club));
    user.matchCount = condition.matchCount;
    user.loginDay = condition.retentionDay;
    user.maxEloScore = condition.eloScore;
    // Each count in turn is one short while the other two are met, so no single condition can be
    // left out unnoticed.
    for (int* part : {&user.matchCount, &user.loginDay, &user.maxEloScore}) {
        (*part)--;
        EXPECT_EQ(TryClub(), kClosed);
        EXPECT_FALSE(features.IsUnlocked(Features::Club));
        (*part)++;
    }
    EXPECT_EQ(TryClub(), kOpenedNow);
    EXPECT_EQ(TryClub(), kOpen);
    Run(0.5);
    // TryClub has run five times by now, three times closed and twice open.
    EXPECT_EQ(received.size(), 1u) << "the server is told once";

    SignIn({int(Features::Friends)});
    EXPECT_TRUE(features.IsUnlocked(Features::Friends));
    EXPECT_FALSE(features.IsUnlocked(Features::Club)) << "the server doesn't know of it";
}

TEST_F(UserFeatureManagerTest, AllIsOpenWhileTheServerHasSwitchedItOff) {
    user.isUnlockSystemWork = false;
    // Open, but not news: a player with none of the conditions met is not told of an unlocking.
    EXPECT_EQ(TryClub(), kOpen);
}

TEST_F(UserFeatureManagerTest, AWayToPlayOpensThePageOfAll) {
    EXPECT_FALSE(features.IsUnlocked(Features::ALL_MATCH));
    features.MarkFeature(Features::Torments, true);
    EXPECT_TRUE(features.IsUnlocked(Features::ALL_MATCH));
    SignIn({int(Features::Friends)});
    EXPECT_FALSE(features.IsUnlocked(Features::ALL_MATCH));
}
