#include "common/rules/CardPrice.h"

#include <gtest/gtest.h>

using namespace game;

TEST(CardPriceTest, TheBestBallOfARowCounts) {
    constexpr int kPlain = 7, kGood = 12; // balls
    const std::vector<EquipmentData> equipment{{.id = kPlain, .equipQuality = EquipQuality::D},
                                               {.id = kGood, .equipQuality = EquipQuality::A}};
    const struct {
        std::vector<Item> cards;
        EquipQuality best;
    } cases[] = {{{}, EquipQuality::D},
                 {{{kPlain, EItemType::Equip, 1}, {4, EItemType::FragmentCard, 8}}, EquipQuality::D},
                 {{{kPlain, EItemType::Equip, 1}, {1, EItemType::Card, 1}}, EquipQuality::C},
                 {{{kGood, EItemType::Equip, 1}, {kPlain, EItemType::Equip, 1}}, EquipQuality::A},
                 {{{int(EquipQuality::S), EItemType::Card, 1}}, EquipQuality::S}};
    for (const auto& [cards, best] : cases) EXPECT_EQ(BestClass(cards, equipment), best);
}

TEST(CardPriceTest, EachCardHasTheNextRow) {
    const std::vector<MatchRewardCostData> rows{{.id = 5}, {.id = 2}};
    EXPECT_EQ(NextCardPrice(rows, 0), &rows[0]);
    EXPECT_EQ(NextCardPrice(rows, 1), &rows[1]);
    EXPECT_EQ(NextCardPrice(rows, 2), nullptr) << "there are no more cards";
}
