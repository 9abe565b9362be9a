#include "game/data/EquipValues.h"

#include "tests/game/data/TableFolder.h"

using namespace game;

namespace {

using EquipValues = TableFolder;

TEST_F(EquipValues, TurnPointsIntoFigures) {
    Write<GlobalConfigData>("GlobalConfig", {{.minWeight = 10, .minSpeed = 4, .maxSpeed = 44}});
    ASSERT_TRUE(hub.LoadGameData(0));
    const EquipmentData config{.weightShow = 12, .speedShow = 5, .sizeShow = 1, .trailShow = 3};
    const EquipAttributeInfo info = GetEquipAttributeInfo(config);
    EXPECT_FLOAT_EQ(info.RealWeight(), 17);
    EXPECT_FLOAT_EQ(info.RealSpeed(), 50.25f);
    EXPECT_FLOAT_EQ(info.RealSize(), 24 + 1 / 3.f);
    EXPECT_FLOAT_EQ(info.RealTrail(), 41);
    EXPECT_FLOAT_EQ(info.RealTotalSpeed(), 60);
}

TEST_F(EquipValues, KnowTheirBall) {
    Write<EquipmentData>("Equipment", {{.id = 1, .ballType = EBallType::Size, .unlockEffLevel = 3},
                                       {.id = 2, .equipType = EquipType::Pin, .ballType = EBallType::Size}});
    ASSERT_TRUE(hub.LoadGameData(0));
    for (auto [id, level, type, hasEffect] : {std::tuple{1, 2, EBallType::Size, false},
                                              {1, 3, EBallType::Size, true},
                                              {2, 1, EBallType::Weight, true},
                                              {3, 9, EBallType::Weight, false}}) {
        EquipItem item{.id = id, .level = level};
        EXPECT_EQ(GetBallType(item), type) << id;
        EXPECT_EQ(EnableEffect(item), hasEffect) << id;
    }
}

}
