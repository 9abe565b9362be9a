/*
 * Works out a ball's weight from its row, its level, its club's bonus and its class, and checks it
 * together with what the next step would add.
 */
#include "game/data/EquipValues.h"

#include <gtest/gtest.h>

using namespace game;

TEST(BallAttributes, GrowWithTheLevelAndTheClub) {
    EquipmentData config;
    config.weightShow = 10;
    config.baseLevel = 1;
    config.maxLevel = 4;
    // The step from a level to the next: 10 grows to 12, 15 and 19.
    config.lvlupWeight = {2, 3, 4};
    // Level 3 has taken two steps, 10 + 2 + 3 = 15, and the next adds 4; a bonus of 5 makes it 20.
    // Level 9 is held at the top level, 4, where nothing is left to add. The highest weight stays
    // 19 with a bonus too, as that isn't part of it.
    const struct {
        EquipAttributeInfo info; // of a level and the club's bonus
        int weight, nextStep;
        bool isTopLevel;
    } cases[] = {
        {GetEquipAttributeInfo(config), 10, 2, false},
        {GetEquipAttributeInfo(config, 3, 0), 15, 4, false},
        {GetEquipAttributeInfo(config, 3, 5), 20, 4, false},
        {GetEquipAttributeInfo(config, 4, 0), 19, 0, true},
        {GetEquipAttributeInfo(config, 9, 0), 19, 0, true},
    };
    for (const auto& [info, weight, nextStep, isTopLevel] : cases) {
        EXPECT_EQ(info.weight, weight);
        EXPECT_EQ(info.curWeightAdd, nextStep);
        EXPECT_EQ(info.maxLevel, isTopLevel);
        EXPECT_EQ(info.maxWeight, 19);
        EXPECT_EQ(info.baseWeight, 10);
        EXPECT_EQ(info.curSpeedAdd, 0) << "a row may lack steps";
    }
}

TEST(BallAttributes, GrowWithTheClass) {
    EquipmentData config;
    config.weightShow = 10;
    config.baseLevel = 1;
    config.maxLevel = 2;
    config.lvlupWeight = {3};
    config.upgradeQuality = EquipQuality::C;
    const auto weightAt = [&](int level, EquipQuality quality) { // and what the next step adds
        const EquipItem ball{.level = level, .quality = int(quality), .weight = 10};
        const EquipAttributeInfo info = ComputeAttributes(config, ball, 0, {});
        return std::pair(info.weight, info.curWeightAdd);
    };
    // At level 2 the levels are used up, but class D can still become C, which adds 3 more: 13 + 3
    // = 16. Only then is the next step 0.
    EXPECT_EQ(weightAt(1, EquipQuality::D), std::pair(10, 3));
    EXPECT_EQ(weightAt(2, EquipQuality::D), std::pair(13, 3)) << "for the class";
    EXPECT_EQ(weightAt(2, EquipQuality::C), std::pair(16, 0));
}

TEST(BallAttributes, OfAnImpossibleItemAreThoseOfItsRow) {
    EquipmentData config;
    config.weightShow = 10;
    config.baseLevel = 1;
    config.maxLevel = 2;
    config.lvlupWeight = {3};
    config.upgradeQuality = EquipQuality::C;
    // Adding a step to the lowest int would give nonsense, so such a weight is dropped for the
    // row's 10.
    const EquipItem impossible{.level = 1, .weight = std::numeric_limits<int>::min()};
    EXPECT_EQ(ComputeAttributes(config, impossible, 0, {}).weight, 10);
}
