/*
 * Sets up a small package of tables and checks how a MatchInfoKeeper turns them into a lane, a
 * number of rounds and a number of pins for each way to play. The fixture writes and loads the
 * tables; the tests then start a level, tutorial, fun play, activity or match on one keeper and
 * read its fields. Two more tests need no play at all: they fill the queue of balls directly and
 * throw from it.
 */
#include "game/data/keepers/MatchInfoKeeper.h"

#include "tests/game/data/TableFolder.h"

#include <gmock/gmock.h>

using namespace game;
using testing::ElementsAre;

namespace {

std::vector<EquipItem> Balls(int count) { // with the ids 10, 11 and so on
    std::vector<EquipItem> balls(count);
    for (int i = 0; i < count; i++) balls[i].id = 10 + i;
    return balls;
}

class MatchInfoKeeperTest : public TableFolder {
protected:
    MatchInfoKeeperTest() {
        Write<SceneConfigData>("SceneConfig",
                               {{.id = 1, .scenePath = "first"}, {.id = 2, .scenePath = "second"}});
        // Levels are counted on through the rows: row 0 takes levels 0 and 1, row 1 takes 2 and 3.
        // Level 2 is thus the first one played in scene 2, "second".
        Write<SingleGameConfigData>("SingleGameConfig", {{.id = 0, .sceneId = 1, .levelNum = 2},
                                                         {.id = 1, .sceneId = 2, .levelNum = 2}});
        Write<GlobalConfigData>("GlobalConfig",
                                {{.matchRound = 5, .tournamentRound = 7, .strikeSceneId = 2}});
        Write<EloData>("Elo", {{.id = 3, .sceneId = 2, .round = 4}});
        for (int level = 0; level < 4; level++) // each has three rounds
            WriteLevel(level, R"({"roundObstacleList":[{},{},{}]})");
        EXPECT_TRUE(hub.LoadGameData(0));
    }
    MatchInfoKeeper keeper;
};

}

TEST_F(MatchInfoKeeperTest, FindsALevelsLane) {
    for (auto [level, scene] : {std::pair{0, "first"}, {1, "first"}, {2, "second"}, {3, "second"}}) {
        keeper.InitialzieSingleLevel(level, Balls(6));
        EXPECT_EQ(keeper.battleSceneName, scene) << level;
    }
    EXPECT_EQ(keeper.totalRound, 3);
    EXPECT_TRUE(keeper.isSingleLevel());
}

TEST_F(MatchInfoKeeperTest, OtherPlaysDontKeepTheTutorialsPins) {
    keeper.InitializeTutorial(3, 1, Balls(3));
    EXPECT_EQ(keeper.pinCount, 3);
    // The three pins of the tutorial must give way to ten here, and the scene comes from
    // strikeSceneId.
    keeper.StartFunPlay(FunPlayType::strikeMaster, Balls(3));
    EXPECT_EQ(keeper.pinCount, 10);
    EXPECT_EQ(keeper.battleSceneName, "second");
    keeper.StartBowlingChallengeActivity(4, 1, Balls(3));
    keeper.InitializeMatch(EMatchType::Solo, "uuid", 0, Balls(3));
    EXPECT_EQ(keeper.pinCount, 10);
    EXPECT_FALSE(keeper.isSingleLevel());
}

TEST_F(MatchInfoKeeperTest, AMatchNeedsBothPlayers) {
    PlayerInfoInMatch other{.Ball = EquipItem{}, .Pin = EquipItem{}};
    other.Info.userId = "7";
    // Row 3 of the Elo table decides: scene 2 and four rounds, not the five of matchRound.
    EXPECT_TRUE(keeper.SetMatchInfo("uuid", 3, {}, other));
    EXPECT_EQ(keeper.totalRound, 4);
    EXPECT_EQ(keeper.battleSceneName, "second");
    ASSERT_TRUE(keeper.opponent);
    keeper.opponent->BallList = Balls(2);
    // The opponent's balls have the ids 10 and 11. A ball is recognised by its id, so a strange
    // uuid does no harm.
    EXPECT_TRUE(keeper.ValidBallItem({.uuid = "another", .id = 11}));
    EXPECT_FALSE(keeper.ValidBallItem({.id = 12}));
    other.Pin.reset();
    EXPECT_FALSE(keeper.SetMatchInfo("uuid", 3, {}, other));
}

TEST_F(MatchInfoKeeperTest, AThrownBallWaitsAtTheEndOfTheQueue) {
    keeper.ResetBallQueue(Balls(6));
    // Each index is a place in the queue as it is by then: 0 1 2 3 4 5 becomes 0 2 3 4 5 1, then 2
    // 3 4 5 1 0, then 3 4 5 1 0 2. The first three places are the ones to choose from.
    for (int index : {1, 0, 0}) {
        keeper.curChooseBallIndex = index;
        keeper.ConsumeCurrentChooseBall();
    }
    EXPECT_THAT(keeper.GetTotalBallIndexList(), ElementsAre(3, 4, 5, 1, 0, 2));
    EXPECT_THAT(keeper.GetCurrentBallIndexList(), ElementsAre(3, 4, 5));
    ASSERT_TRUE(keeper.curChooseBall());
    EXPECT_EQ(keeper.curChooseBall()->id, 13);
}

TEST_F(MatchInfoKeeperTest, AShortQueueIsNeverLeftWithoutItsBall) {
    keeper.ResetBallQueue(Balls(1));
    keeper.ConsumeCurrentChooseBall();
    EXPECT_THAT(keeper.GetCurrentBallIndexList(), ElementsAre(0));
    // With no balls, a throw must do nothing and the choice is null.
    keeper.ResetBallQueue({});
    keeper.ConsumeCurrentChooseBall();
    EXPECT_EQ(keeper.curChooseBall(), nullptr);
}
