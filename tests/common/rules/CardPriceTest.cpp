#include "common/rules/CardPrice.h"

#include <gtest/gtest.h>

using namespace game;

TEST(CardPriceTest, GoldCardsAreNeverOnTheFreeRow) {
    const std::vector<MatchRewardCostData> rows{{.id = 1, .openType = ECardOpenType::Free},
                                                {.id = 2, .openType = ECardOpenType::Coin, .openCost = 200},
                                                {.id = 3, .openType = ECardOpenType::Cash, .openCost = 5}};
    const struct {
        int opened, row;
    } cases[] = {{0, 2}, {1, 2}, {2, 3}, {3, 0}, {9, 0}};
    for (const auto& [opened, row] : cases) {
        const MatchRewardCostData* price = GoldCardPrice(rows, opened);
        EXPECT_EQ(price ? price->id : 0, row) << opened;
    }
}
