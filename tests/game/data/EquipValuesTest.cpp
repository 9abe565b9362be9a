/*
 * Computes the figures of balls from their table rows, levels, class, club and own gains, and
 * compares them with numbers worked out by hand. The first tests pass a row directly and need no
 * tables. Those built on TableFolder write their tables and load the hub before they ask, since an
 * item carries only the id of its row. A club's bonus comes on top of the rest and doesn't move
 * the maximum.
 */
#include "game/data/EquipValues.h"

#include "game/data/managers/ClubManager.h"
#include "tests/game/data/TableFolder.h"

using namespace game;

namespace {

TEST(BallAttributes, GrowWithTheLevelAndTheClub) {
    // The three steps lead from level 1 to level 4. Level 3 has taken two of them, 10 + 2 + 3 =
    // 15, with 4 as the next step. Level 4 has taken all, 19, with no step left. Level 9 is beyond
    // the maximum and counts as level 4.
    const EquipmentData row{.weightShow = 10, .baseLevel = 1, .maxLevel = 4, .lvlupWeight = {2, 3, 4}};
    const struct {
        EquipAttributeInfo info; // of a level and the club's bonus
        int weight, nextStep;
        bool isTopLevel;
    } cases[] = {
        {GetEquipAttributeInfo(row), 10, 2, false},       {GetEquipAttributeInfo(row, 3, 0), 15, 4, false},
        {GetEquipAttributeInfo(row, 3, 5), 20, 4, false}, {GetEquipAttributeInfo(row, 4, 0), 19, 0, true},
        {GetEquipAttributeInfo(row, 9, 0), 19, 0, true},
    };
    for (const auto& [info, weight, nextStep, isTopLevel] : cases) {
        EXPECT_EQ(info.weight, weight);
        EXPECT_EQ(info.curWeightAdd, nextStep);
        EXPECT_EQ(info.maxLevel, isTopLevel);
        // The maximum comes from the row alone: in the third case the club's 5 lift the weight to
        // 20, above this 19.
        EXPECT_EQ(info.maxWeight, 19);
        EXPECT_EQ(info.baseWeight, 10);
        EXPECT_EQ(info.curSpeedAdd, 0) << "a row may lack steps";
    }
}

// A single step of 3 serves twice: once for level 2, and once more for rising to the class in
// upgradeQuality. So the weight ends at 10 + 3 + 3 = 16.
const EquipmentData kWithTwoClasses{
    .upgradeQuality = EquipQuality::C, .weightShow = 10, .baseLevel = 1, .maxLevel = 2, .lvlupWeight = {3}};

TEST(BallAttributes, GrowWithTheClass) {
    const auto weightAt = [](int level, EquipQuality quality) { // and what the next step adds
        // The item's own weight equals the row's 10, so nothing it has gained besides blurs the
        // result.
        const EquipItem ball{.level = level, .quality = int(quality), .weight = 10};
        const EquipAttributeInfo info = ComputeAttributes(kWithTwoClasses, ball, 0, {});
        return std::pair(info.weight, info.curWeightAdd);
    };
    EXPECT_EQ(weightAt(1, EquipQuality::D), std::pair(10, 3));
    // At the top level the next step is the one to the class, so it is still 3. It falls to 0 only
    // when both are reached.
    EXPECT_EQ(weightAt(2, EquipQuality::D), std::pair(13, 3)) << "for the class";
    EXPECT_EQ(weightAt(2, EquipQuality::C), std::pair(16, 0));
}

TEST(BallAttributes, OfAnImpossibleItemAreThoseOfItsRow) {
    // The difference between this weight and the row's 10 doesn't fit into an int, so it has to be
    // caught before it is added to the figures.
    const EquipItem impossible{.level = 1, .weight = std::numeric_limits<int>::min()};
    EXPECT_EQ(ComputeAttributes(kWithTwoClasses, impossible, 0, {}).weight, 10);
}

using EquipValues = TableFolder;

TEST_F(EquipValues, TurnPointsIntoFigures) {
    // The limits are loaded before any figure is asked for. A row holds only points, and the
    // figures players see are made from these.
    Write<GlobalConfigData>("GlobalConfig", {{.minWeight = 10, .minSpeed = 4, .maxSpeed = 44}});
    ASSERT_TRUE(hub.LoadGameData(0));
    const EquipmentData config{.weightShow = 12, .speedShow = 5, .sizeShow = 1, .trailShow = 3};
    const EquipAttributeInfo info = GetEquipAttributeInfo(config);
    EXPECT_FLOAT_EQ(info.RealWeight(), 17);
    // This is above the maxSpeed of 44, so that limit must not be used to cut the figure off.
    EXPECT_FLOAT_EQ(info.RealSpeed(), 50.25f);
    EXPECT_FLOAT_EQ(info.RealSize(), 24 + 1 / 3.f);
    EXPECT_FLOAT_EQ(info.RealTrail(), 41);
    EXPECT_FLOAT_EQ(info.RealTotalSpeed(), 60);
}

TEST_F(EquipValues, KnowTheirBall) {
    Write<EquipmentData>("Equipment", {{.id = 1, .ballType = EBallType::Size, .unlockEffLevel = 3},
                                       {.id = 2, .equipType = EquipType::Pin, .ballType = EBallType::Size}});
    ASSERT_TRUE(hub.LoadGameData(0));
    // Ball 1 gets its effect exactly at unlockEffLevel 3, not one level later. Item 2 is a pin, so
    // the ball type in its row is ignored and Weight is told. Item 3 has no row, so it falls back
    // to Weight and has no effect even at level 9.
    for (auto [id, level, type, hasEffect] : {std::tuple{1, 2, EBallType::Size, false},
                                              {1, 3, EBallType::Size, true},
                                              {2, 1, EBallType::Weight, true},
                                              {3, 9, EBallType::Weight, false}}) {
        EquipItem item{.id = id, .level = level};
        EXPECT_EQ(GetBallType(item), type) << id;
        EXPECT_EQ(EnableEffect(item), hasEffect) << id;
    }
}

TEST_F(EquipValues, GainFromTheirOwnersClubBeyondTheMaximum) {
    Write<EquipmentData>("Equipment", {{.id = 1, .weightShow = 10, .baseLevel = 1, .maxLevel = 1}});
    // The first row belongs to the highest buffLevel: with two rows, level 2 gets the 5 of row 0
    // and level 1 gets the 2 of row 1.
    Write<ClubBuffData>("ClubBuff", {{.id = 0, .attributeAdd = 5}, {.id = 1, .attributeAdd = 2}});
    ASSERT_TRUE(hub.LoadGameData(0));
    const EquipItem ball{.id = 1, .level = 1};
    ClubManager& clubs = Module<ClubManager>::Create(); // of the player
    EXPECT_EQ(GetEquipAttributeInfo(ball).weight, 10);
    // Without a club argument the bonus is that of the player's club, so the same call now gives
    // 10 + 5 = 15.
    clubs.CurClubInfo.emplace().buffLevel = 2;
    EXPECT_EQ(GetEquipAttributeInfo(ball).weight, 15);
    EXPECT_EQ(GetEquipAttributeInfo(ball).maxWeight, 10);
    // An explicit nullopt means no club at all, which differs from leaving the argument out.
    EXPECT_EQ(GetEquipAttributeInfo(ball, std::nullopt).weight, 10) << "an opponent's";
    EXPECT_EQ(GetEquipAttributeInfo(ball, ClubInfo{.buffLevel = 1}).weight, 12);
    EXPECT_EQ(GetEquipAttributeInfo(ball, ClubInfo{.buffLevel = 9}).weight, 10) << "no such rank";
    // The module is shared by the whole program, so the club would otherwise still be there for
    // the tests that follow.
    Module<ClubManager>::Destroy();
}

TEST_F(EquipValues, HoldWhatABallHasGainedBesidesItsLevels) {
    const EquipmentData row{.id = 1,
                            .weightShow = 10,
                            .speedShow = 20,
                            .sizeShow = 30,
                            .trailShow = 40,
                            .baseLevel = 1,
                            .maxLevel = 2,
                            .lvlupWeight = {3},
                            .lvlupSpeed = {3},
                            .lvlupSize = {3},
                            .lvlupTrail = {3}};
    Write<EquipmentData>("Equipment", {row});
    ASSERT_TRUE(hub.LoadGameData(0));
    const EquipItem plain = InitEquipItemFromConfig(2, row);
    // Each figure gains a different amount, so that two of them mixed up would show.
    EquipItem better = plain;
    better.weight += 2;
    better.speed += 4;
    better.volume += 6; // the record's word for the size
    better.trail += 8;
    const auto values = [](const EquipAttributeInfo& info) {
        return std::array{info.weight, info.speed, info.size, info.trail};
    };
    EXPECT_EQ(values(GetEquipAttributeInfo(plain)), (std::array{13, 23, 33, 43}));
    // Own gains come on top of the levels: the weight is 10 + 3 + 2 = 15, the trail 40 + 3 + 8 =
    // 51.
    EXPECT_EQ(values(GetEquipAttributeInfo(better)), (std::array{15, 27, 39, 51}));
    // Own gains raise the maximum too, 20 + 3 + 4 = 27, while the base stays at the row's 20.
    EXPECT_EQ(GetEquipAttributeInfo(better).maxSpeed, 27);
    EXPECT_EQ(GetEquipAttributeInfo(better).baseSpeed, 20);
}

}
