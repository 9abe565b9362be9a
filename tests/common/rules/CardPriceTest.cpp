#include "common/rules/CardPrice.h"

#include <gtest/gtest.h>

using namespace game;

TEST(CardPriceTest, FollowsTheBestBallOfTheRow) {
    const std::vector<EquipmentData> equipment{{.id = 7, .equipQuality = EquipQuality::D},
                                               {.id = 12, .equipQuality = EquipQuality::A}};
    const std::vector<MatchRewardCostData> rows{{.id = 1, .quality = EquipQuality::D},
                                                {.id = 2, .quality = EquipQuality::C},
                                                {.id = 3, .quality = EquipQuality::A}};
    const struct {
        std::vector<Item> cards;
        int row;
    } cases[] = {{{}, 1},
                 {{{7, EItemType::Equip, 1}, {4, EItemType::FragmentCard, 8}}, 1},
                 {{{7, EItemType::Equip, 1}, {1, EItemType::Card, 1}}, 2},
                 {{{12, EItemType::Equip, 1}, {7, EItemType::Equip, 1}}, 3},
                 {{{int(EquipQuality::S), EItemType::Card, 1}}, 0}};
    for (const auto& [cards, row] : cases) {
        const MatchRewardCostData* price = GoldCardPrice(rows, BestClass(cards, equipment));
        EXPECT_EQ(price ? price->id : 0, row);
    }
}
