#include "game/api/LevelStandIn.h"
#include "engine/base/Settings.h"
#include "game/api/LevelRoutes.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/data/TableFolder.h"

using namespace game;

namespace {

using LevelStandInTest = TableFolder;

TEST_F(LevelStandInTest, KeepsProgressAndRewards) {
    Write<SingleGameRewardData>(
        "SingleGameReward",
        {{.id = 0, .rewardNum = 200}, {.id = 1, .rewardType = CurrencyType::Cash, .rewardNum = 5}});
    ASSERT_TRUE(hub.LoadGameData(0));
    engine::Settings::Open(folder / "settings.json");
    Module<UserInfoKeeper>::Create();
    LevelStandIn::LoadProgress();
    // Level 0 is won twice but pays its 200 only once. Level 2 is lost, so currentLevel stays at
    // 1.
    for (int level : {0, 0, 1}) NetworkManager::PassLevelRequest(level, true, 20, {});
    NetworkManager::PassLevelRequest(2, false, 3, {});
    NetworkManager::SingleLevelDoubleReward(1, {});

    Module<UserInfoKeeper>::Destroy();
    engine::Settings::Open(folder / "settings.json");
    const UserInfoKeeper& player = Module<UserInfoKeeper>::Create();
    LevelStandIn::LoadProgress();
    EXPECT_EQ(player.currentLevel, 1);
    EXPECT_EQ(player.coin, 200) << "each level pays once";
    // Level 1 pays 5, and the double reward another 5.
    EXPECT_EQ(player.cash, 10);
    Module<UserInfoKeeper>::Destroy();
    // No object owns this flag, so it would outlast the test.
    LevelStandIn::isOn = false;
}

}
