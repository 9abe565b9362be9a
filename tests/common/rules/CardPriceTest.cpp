#include "common/rules/CardPrice.h"

#include <gtest/gtest.h>

using namespace game;

TEST(CardPriceTest, TheBestBallOfARowCounts) {
    const std::vector<EquipmentData> equipment{{.id = 7, .equipQuality = EquipQuality::D},
                                               {.id = 12, .equipQuality = EquipQuality::A}};
    const struct {
        std::vector<Item> cards;
        EquipQuality best;
    } cases[] = {{{}, EquipQuality::D},
                 {{{7, EItemType::Equip, 1}, {4, EItemType::FragmentCard, 8}}, EquipQuality::D},
                 {{{7, EItemType::Equip, 1}, {1, EItemType::Card, 1}}, EquipQuality::C},
                 {{{12, EItemType::Equip, 1}, {7, EItemType::Equip, 1}}, EquipQuality::A},
                 {{{int(EquipQuality::S), EItemType::Card, 1}}, EquipQuality::S}};
    for (const auto& [cards, best] : cases) EXPECT_EQ(BestClass(cards, equipment), best);
}

TEST(CardPriceTest, EachCardHasTheNextRow) {
    const std::vector<MatchRewardCostData> rows{{.id = 5}, {.id = 2}};
    EXPECT_EQ(NextCardPrice(rows, 0)->id, 5);
    EXPECT_EQ(NextCardPrice(rows, 1)->id, 2);
    EXPECT_EQ(NextCardPrice(rows, 2), nullptr);
}
