#include "game/data/EquipValues.h"

#include <gtest/gtest.h>

using namespace game;

TEST(BallAttributes, GrowWithTheLevelAndTheClub) {
    EquipmentData config;
    config.weightShow = 10;
    config.baseLevel = 1;
    config.maxLevel = 4;
    config.lvlupWeight = {2, 3, 4};
    struct Case {
        EquipAttributeInfo info;
        int weight, next;
        bool maxLevel;
    };
    for (const Case& c : {
             Case{GetEquipAttributeInfo(config), 10, 2, false},
             Case{GetEquipAttributeInfo(config, 3, 0), 15, 4, false},
             Case{GetEquipAttributeInfo(config, 3, 5), 20, 4, false},
             Case{GetEquipAttributeInfo(config, 4, 0), 19, 0, true},
             Case{GetEquipAttributeInfo(config, 9, 0), 19, 0, true},
         }) {
        EXPECT_EQ(c.info.weight, c.weight);
        EXPECT_EQ(c.info.curWeightAdd, c.next);
        EXPECT_EQ(c.info.maxLevel, c.maxLevel);
        EXPECT_EQ(c.info.maxWeight, 19);
        EXPECT_EQ(c.info.baseWeight, 10);
        EXPECT_EQ(c.info.curSpeedAdd, 0) << "a row may lack steps";
    }
}
