#include "game/net/records/CommonRecords.h"

#include "tests/game/data/TableFolder.h"

using namespace game;

namespace {

using CommonRecords = TableFolder;

TEST_F(CommonRecords, TurnPointsIntoFigures) {
    Write<GlobalConfigData>("GlobalConfig", {{.minWeight = 10, .minSpeed = 4, .maxSpeed = 44}});
    ASSERT_TRUE(hub.LoadGameData(0));
    EquipAttributeInfo info{.weight = 12, .speed = 5, .size = 1, .trail = 3};
    EXPECT_FLOAT_EQ(info.RealWeight(), 17);
    EXPECT_FLOAT_EQ(info.RealSpeed(), 50.25f);
    EXPECT_FLOAT_EQ(info.RealSize(), 24 + 1 / 3.f);
    EXPECT_FLOAT_EQ(info.RealTrail(), 41);
    EXPECT_FLOAT_EQ(EquipAttributeInfo::RealTotalSpeed(), 60);
}

TEST_F(CommonRecords, KnowTheirBall) {
    Write<EquipmentData>("Equipment", {{.id = 1, .ballType = EBallType::Size, .unlockEffLevel = 3},
                                       {.id = 2, .equipType = EquipType::Pin, .ballType = EBallType::Size}});
    ASSERT_TRUE(hub.LoadGameData(0));
    for (auto [id, level, type, hasEffect] : {std::tuple{1, 2, EBallType::Size, false},
                                              {1, 3, EBallType::Size, true},
                                              {2, 1, EBallType::Weight, true},
                                              {3, 9, EBallType::Weight, false}}) {
        EquipItem item{.id = id, .level = level};
        EXPECT_EQ(item.GetBallType(), type) << id;
        EXPECT_EQ(item.EnableEffect(), hasEffect) << id;
    }
}

TEST(EquipItem, SortsByQualityLevelIdAndUuid) {
    EquipItem items[] = {{.uuid = "z", .id = 1, .level = 1},
                         {.uuid = "a", .id = 9, .level = 1},
                         {.uuid = "b", .id = 9, .level = 1},
                         {.uuid = "a", .id = 0, .level = 2},
                         {.uuid = "a", .id = 0, .level = 1, .quality = 1}};
    EXPECT_TRUE(std::is_sorted(std::begin(items), std::end(items)));
    std::swap(items[1], items[2]);
    EXPECT_FALSE(std::is_sorted(std::begin(items), std::end(items)));
}

TEST(PlayerInfo, ShowsTheFacebookNameOnlyWithAnAccount) {
    EXPECT_EQ((PlayerInfo{.name = "Ada", .facebookId = "7"}.GetDisplayName()), "Ada");
    EXPECT_EQ((PlayerInfo{.name = "Ada", .facebookId = "7", .facebookName = "Ada L."}.GetDisplayName()),
              "Ada L.");
}

}
