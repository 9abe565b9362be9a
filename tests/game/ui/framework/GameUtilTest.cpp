#include "game/ui/framework/GameUtil.h"

#include "common/tables/ShopTables.h"
#include "engine/base/Culture.h"
#include "engine/base/TempFolder.h"
#include "game/core/providers/SDKHelper.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/ui/framework/GameUtilItems.h"
#include "tests/engine/base/ChangedVariable.h"

#include <gtest/gtest.h>

using namespace engine;

namespace game {

// ---- texts

TEST(GameUtil, TakesTheColourOffATextThatHasOne) {
    EXPECT_EQ(GameUtil::CancelColor("<color=red>Spare</color>"), "Spare");
    EXPECT_EQ(GameUtil::CancelColor("Spare"), "");
}

TEST(GameUtil, HasNoKeyForShardsOfTheLowestOrAnUnknownClass) {
    EXPECT_EQ(GameUtil::GetCommonFragmentDesc(EquipQuality::D), "");
    EXPECT_EQ(GameUtil::GetCommonFragmentDesc(EquipQuality(5)), "");
}

// ---- items

TEST(GameUtil, ItemsBecomeRewards) {
    const struct {
        Item item;
        ERewardItemType type;
        int id, num;
    } cases[] = {{{0, EItemType::Coin, 50}, ERewardItemType::Coin, 0, 50},
                 {{0, EItemType::Cash, 5}, ERewardItemType::Cash, 0, 5},
                 {{7, EItemType::Equip, 1}, ERewardItemType::Equip, 7, 1},
                 {{2, EItemType::Material, 3}, ERewardItemType::Material, 2, 3},
                 {{9, EItemType::Fragment, 4}, ERewardItemType::Fragment, 9, 4}};
    for (const auto& [item, type, id, num] : cases) {
        const RewardItem reward = GameUtil::ItemToRewardItem(item);
        EXPECT_EQ(reward.type, type);
        EXPECT_EQ(reward.itemId, id);
        EXPECT_EQ(reward.num, num);
    }
}

TEST(GameUtil, BallsToTryOutAreWhole) {
    const EquipItem known = GameUtil::GetDummyEquipItem(EquipmentData{.id = 7, .baseLevel = 3});
    EXPECT_EQ(known.uuid, "7");
    EXPECT_EQ(known.id, 7);
    EXPECT_EQ(known.level, 3);
    for (int i = 0; i < 50; i++) {
        const EquipItem any = GameUtil::GetDummyEquipItem(-1);
        EXPECT_EQ(any.uuid, std::to_string(any.id));
        EXPECT_TRUE(any.id >= 0 && any.id <= 33) << any.id;
    }
}

TEST(GameUtil, OnlyARewardThatIsABallHasOne) {
    const RewardItem coins = GameUtil::GetDummyRewardItem(EItemType::Coin, 500);
    EXPECT_EQ(coins.num, 500);
    EXPECT_FALSE(coins.equipItem);
    const RewardItem ball = GameUtil::GetDummyRewardItem(EItemType::Equip, 7, "mine");
    ASSERT_TRUE(ball.equipItem);
    EXPECT_EQ(ball.equipItem->uuid, "mine");
}

TEST(GameUtil, TheBestBallIsFirstOrLast) {
    std::vector<EquipItem> balls{{.id = 3, .quality = 1}, {.id = 9, .quality = 0}, {.id = 2, .quality = 1}};
    const auto order = [&] { return Concat(balls[0].id, balls[1].id, balls[2].id); };
    std::ranges::sort(balls, GameUtil::SortEquipItemAscend);
    EXPECT_EQ(order(), "923");
    std::ranges::sort(balls, GameUtil::SortEquipItemDescend);
    EXPECT_EQ(order(), "329");
}

TEST(GameUtil, KnowsHowFarLocalTimeIsAhead) {
    ChangedVariable zone("TZ", nullptr);
    for (const auto& [name, seconds] : {std::pair("IST-5:30", 19800), {"EST5", -18000}, {"UTC0", 0}}) {
        zone.Set(name);
        EXPECT_EQ(GameUtil::GetCurTimeZone(), seconds) << name;
    }
}

// A table with two products; the store has told no price yet.
class StorePricesTest : public testing::Test {
protected:
    StorePricesTest() {
        Culture::SetCurrent("en-US");
        const std::filesystem::path file = folder / "Identifier";
        const std::vector<IdentifierData> rows{{1, "0.99", "product1", ""}, {2, "19.99", "product2", ""}};
        EXPECT_TRUE(GameDataHub::Save(file, rows));
        EXPECT_TRUE(Module<GameDataHub>::Create().LoadGameConfig<IdentifierData>(file));
    }
    ~StorePricesTest() override {
        Module<GameDataHub>::Destroy();
        SDKHelper::prices.clear();
        Culture::SetCurrent(Culture::DeviceLanguage());
    }
    TempFolder folder;
};

TEST_F(StorePricesTest, AreThoseThatTheStoreTellsOrElseThoseOfTheTable) {
    const struct {
        int id, discountPercent;
        const char *toldByStore, *text, *withoutDiscount;
        float hundredths;
    } cases[] = {
        {1, 0, "", "$0.99", "$0.99", 99},
        {2, 50, "", "$19.99", "$39.98", 1999},
        {1, 50, "4,99 €?4990000?EUR", "4,99 €", "9,98 €", 499},
        {1, 0, "US$ 5?5000000?USD", "$5.00", "$5.00", 500},
        {1, 0, "4.99?soon?USD", "$0.99", "$0.99", 99},    // no number
        {1, 0, "4.99?4990000?XXY", "$0.99", "$0.99", 99}, // no currency
        {7, 0, "", "", "", 0},                            // no such product
    };
    const auto withPlainBlanks = [](const std::string& text) { return ReplaceAll(text, "\u00a0", " "); };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.toldByStore);
        SDKHelper::prices = {{Concat("product", each.id), each.toldByStore}};
        const GameUtil::StorePrice price = GameUtil::GetStorePrice(each.id, each.discountPercent);
        EXPECT_EQ(withPlainBlanks(price.text), each.text);
        EXPECT_EQ(withPlainBlanks(price.originText), each.withoutDiscount);
        EXPECT_FLOAT_EQ(GameUtil::GetCpPriceValue(each.id), each.hundredths);
    }
}

}
