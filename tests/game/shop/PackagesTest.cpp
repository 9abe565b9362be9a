/*
 * Covers the offers that are sold as packages, gift bags and chests from the sky: what they show,
 * when they open by themselves, and how they are paid and leave. Packages live in the shop's
 * keeper and bags in the bag manager; a test stores them there, opens the window and taps its
 * button. Some cost cash, which the player's balance decides, and some real money, which needs a
 * store. Prices and contents come from the game's tables, so the expected numbers depend on them.
 */
#include "common/records/FriendRecords.h"
#include "common/records/ShopRecords.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/makers/services/TestStore.h"
#include "game/shop/PackageViews.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/openings/ShopWindowData.h"
#include "tests/game/core/TestReports.h"
#include "tests/game/ui/framework/GameWindowTest.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

namespace {

constexpr int kCoinShower = 1, kCometBall = 3; // packages: for 100 cash, and for real money
constexpr int kChests = 44;                    // a gift bag for cash
constexpr int kChallenger = 45, kGrowth = 46;  // gift bags for real money

class PackagesTest : public GameWindowTest {
protected:
    // 500 cash pays for the cheaper offers. Orders for real money fail unless a test sets another
    // reply, so no purchase succeeds by accident.
    PackagesTest() {
        player.UpdateCurrencies(0, 500);
        ReplyTo("ShopOrderVerify", EErrorCode::OrderVerifyFailed);
    }

    // Stores the package as well as showing it, because the tests also check what the shop still
    // holds. Its uuid "p" is what requests are searched for.
    void Offer(int id, double seconds = 600) {
        const ShopPackage package{
            .uuid = "p", .id = id, .timeRemain = std::int64_t(seconds), .buyCount = 1, .isShopShow = true};
        shop.StoreShopPackage({package});
        Open(EWindow::PackagePopup, ShowOption::Data(PackagePopupWindowData{package}));
    }
    static ShopPackage Bag(const char* uuid, int id) {
        return {.uuid = uuid, .id = id, .timeRemain = 600, .buyCount = 1};
    }
    // Asks first whether there is a front window, since Front() needs one to name.
    bool IsInFront(EWindow id) { return ui->Front() && Front() == id; }

    UserInfoKeeper& player = Player();
    ShopDataKeeper& shop = *Module<ShopDataKeeper>::Instance();
    GiftBagManager& bags = *Module<GiftBagManager>::Instance();
};

}

TEST_F(PackagesTest, EachKindShowsWhatItSells) {
    const struct {
        int id;
        // A price in dollars stands for real money, a plain number for cash.
        std::string name, price, coins;
    } cases[] = {
        {kCoinShower, "Coin shower", "100", "x30,000"}, {kCometBall, "Comet pack", "$4.99", "x50,000"},
        {4, "Neon night", "$1.99", "x6,000"},           {5, "Workshop pack", "140", "x8,000"},
        {6, "Summit five", "$4.99", "x10,000"},         {7, "Velvet shards", "$9.99", "x70,000"},
        {9, "Sunset festival", "$19.99", "x200,000"}};
    for (auto& [id, name, price, coins] : cases) {
        Offer(id);
        EXPECT_EQ(TextOf("name/label"), name);
        EXPECT_EQ(TextOf("buy/price/cost"), price);
        EXPECT_EQ(TextOf("coins/number"), coins);
        EXPECT_EQ(IsSeen("item"), id != kCoinShower) << "money alone has no other tile";
        // Being shown is enough to mark a package as seen; it needn't be bought.
        EXPECT_TRUE(shop.IsPackageChecked("p"));
        ClosePopups();
    }
}

TEST_F(PackagesTest, SayThatNobodyBowlsWithTheirBalls) {
    constexpr int kTraining = 10;
    for (const int id : {kTraining, kCometBall}) {
        // The training package has a note in place of the tip, and the other one the tip in place
        // of the note.
        Offer(id);
        EXPECT_EQ(IsSeen("note"), id == kTraining);
        EXPECT_EQ(IsSeen("tip"), id != kTraining) << "there are no points to tell of";
        ClosePopups();
    }
}

TEST_F(PackagesTest, TheyHaveALineForEachThingInThem) {
    using enum EPackageToolType;
    Offer(5);
    // A copy, so that the changed contents don't get into the table that the second offer below
    // reads.
    GiftData several = RowOf<GiftData>(5);
    // One line for each kind, with 0 coins at the end. The 48 of the equipment are hours and
    // appear as "2d", and the coins' line shows the package's own 8,000.
    several.tools = {{Material, 3, 20}, {Chest, 102, 2}, {Equip, 38, 48}, {Fragments, 19, 5}, {Coin, 0, 0}};
    ui->Front()->Owner().GetInChildren<PackageViewBase>()->ShowOtherItems(several);
    std::vector<std::string> lines;
    for (auto& line : Find("contents").Children())
        if (line->IsActive()) lines.push_back(NeedChild(*line, "number").Need<Text>().Shown());
    EXPECT_EQ(lines, (std::vector<std::string>{"x20", "x2", "2d", "x5", "x8,000"}));
    Offer(5);
    // Lines added for the longer list must not stay behind.
    EXPECT_EQ(Find("contents").Children().size(), 3u) << "only its own";
}

// The reply comes when the offer is over and its window has gone.
TEST_F(PackagesTest, ItIsBoughtAsItWasWhenTheButtonWasPressed) {
    // The offer lasts 3 seconds and its answer takes 5. After 4 seconds the offer is gone, after 7
    // the answer has come and must still be credited.
    Offer(kCoinShower, 3);
    ReplyTo("ShopBuyPackage",
            GetShopPackageResponse{
                .rewardItems = {{.type = ERewardItemType::Coin, .num = 30000}}, .coin = 30000, .cash = 400});
    transport.SpoilNext("ShopBuyPackage", Spoil::Delay, 5);
    TestReports reports;
    Tap("buy");
    // Read here, so that the report after the reply is a new one.
    EXPECT_THAT(reports.Take(), testing::Contains("pack_buy_1"));
    Run(4);
    EXPECT_THAT(LastSent("ShopBuyPackage"), testing::HasSubstr(R"("packageUuid":"p")"));
    EXPECT_FALSE(IsInFront(EWindow::PackagePopup));
    EXPECT_TRUE(shop.shopPackageList.empty());
    Run(3);
    EXPECT_THAT(reports.Take(), testing::Contains("pack_buy_1")) << "again when it has come";
    EXPECT_EQ(player.coin, 30000);
    // The price of 100 has left 400 of the 500 cash.
    EXPECT_EQ(player.cash, 400);
}

TEST_F(PackagesTest, AQuestionBuysWhatItWasAskedAbout) {
    // 120 cash cover the price of 100, but the game asks before it buys.
    player.UpdateCurrencies(0, 120);
    Offer(kCoinShower);
    auto& shown = *ui->Front()->Owner().GetInChildren<PackageViewBase>();
    TapAndWait("buy");
    ASSERT_EQ(Front(), EWindow::CommonPopup);
    // Swaps the package under the open question. The answer "ok" must still buy "p", so the choice
    // has to be kept from the moment of the tap.
    shown.SetData({.uuid = "other", .id = kCoinShower, .timeRemain = 600}, RowOf<GiftData>(kCoinShower));
    ReplyTo("ShopBuyPackage", GetShopPackageResponse{.cash = 20});
    TapAndWait("ok");
    EXPECT_THAT(LastSent("ShopBuyPackage"), testing::HasSubstr(R"("packageUuid":"p")"));
}

// The server no longer knows the offer. A package, a gift bag and a chest from the sky must each
// say so and close, and no cash may be taken.
TEST_F(PackagesTest, SayWhenTheyHaveRunOut) {
    Offer(kCoinShower);
    ReplyTo("ShopBuyPackage", EErrorCode::ProductNotFound);
    // An empty shop is the answer to the request that follows the refusal, which is why the list
    // ends up empty.
    ReplyTo("ShopInfo", ShopInfoResponse{});
    TapAndWait("buy");
    EXPECT_EQ(Tip(), "This offer has ended.");
    EXPECT_TRUE(shop.shopPackageList.empty()) << "the shop is asked for anew";
    EXPECT_EQ(player.cash, 500);
    EXPECT_FALSE(IsInFront(EWindow::PackagePopup)) << "and nothing offers it any more";

    // Clears the screen, so that the next kind of offer is tested without the windows of the one
    // before.
    ui->ClearAll();
    bags.SetNoviceBagData({Bag("a", kChests)});
    Open(EWindow::GiftBag, ShowOption::Data(NewGiftBagParam{}));
    TapAndWait("buy");
    EXPECT_EQ(Tip(), "This offer has ended.");
    EXPECT_FALSE(IsOpen(EWindow::GiftBag));

    ui->ClearAll();
    ReplyTo("GetSkyFallPackage", EErrorCode::ProductNotFound);
    Open(EWindow::SkyFallPackage, {Windows::KindOf(EWindow::SkyFallPackage).sample()});
    Run(2);
    TapAndWait("pay");
    EXPECT_EQ(Tip(), "This offer has ended.");
    EXPECT_FALSE(IsInFront(EWindow::SkyFallPackage));
}

TEST_F(PackagesTest, TheBackKeyWaitsForAChestFromTheSky) {
    player.UpdateCurrencies(0, 100);
    ReplyTo("GetSkyFallPackage", GetSkyFallPackageResponse{{{.type = ERewardItemType::Coin, .num = 7}}});
    Open(EWindow::SkyFallPackage, {Windows::KindOf(EWindow::SkyFallPackage).sample()});
    Run(2);
    // The answer takes 3 seconds and the back key is pressed during them. The window must wait,
    // and the chest must then open with its 7 coins; the price of 80 leaves 20 of 100 cash.
    transport.SpoilNext("GetSkyFallPackage", Spoil::Delay, 3);
    Tap("pay");
    Back(6);
    EXPECT_TRUE(IsInFront(EWindow::OpenBox));
    EXPECT_EQ(player.coin, 7);
    EXPECT_EQ(player.cash, 20);
}

TEST_F(PackagesTest, AChestFromTheSkyTellsItsPriceInTheShop) {
    constexpr int kSummitChest = 102;
    Module<BonusWheelDataKeeper>::Instance()->StoreSkyFallPackageInfo("sky", kSummitChest);
    Open(EWindow::SkyFallPackage);
    EXPECT_EQ(TextOf("pay/price/cost"), "80");
    EXPECT_TRUE(IsSeen("pay/price/origin"));
    EXPECT_EQ(TextOf("pay/price/origin"), "120");
    // 80 instead of 120 is 40 less, a third, which is shown as 33 percent.
    EXPECT_EQ(TextOf("discount"), "-33%");
}

TEST_F(PackagesTest, NothingIsAskedOfWhoCannotPay) {
    // One short of the price of 100, so a popup comes up and no request goes out.
    player.UpdateCurrencies(0, 99);
    Offer(kCoinShower);
    TapAndWait("buy");
    EXPECT_TRUE(IsInFront(EWindow::CommonPopup));
    EXPECT_EQ(TimesAsked("ShopBuyPackage"), 0);
}

// Without a store an offer for real money must not be counted, opened or announced. With one it
// even goes before the offer for cash.
TEST_F(PackagesTest, WhatCostsMoneyIsNoNewsWithoutAStore) {
    bags.wasShown = false;
    for (const bool hasStore : {false, true}) {
        if (hasStore) TestStore::Use();
        std::vector<ShopPackage> offers;
        // The uuid differs between the passes, so the second pass brings packages that haven't
        // been seen yet.
        for (int id : {kCometBall, kCoinShower}) offers.push_back({Concat(id, hasStore), id, 600, 1, true});
        shop.StoreShopPackage(offers);
        bags.SetNoviceBagData({Bag("bag", kChallenger)});
        EXPECT_EQ(shop.UnviewedPackageCount(), hasStore ? 2 : 1);
        EXPECT_EQ(bags.CheckOpenGiftBag(), hasStore);
        // Opens the best offer that can be had, whose price is then read to tell which it was.
        EXPECT_TRUE(CheckDisplayPackage(false));
        Run(1);
        EXPECT_EQ(TextOf("buy/price/cost"), hasStore ? "$4.99" : "100");
        ClosePopups();
    }
}

// Offers for cash open by themselves when the player can pay for them: the bag from 30, the
// packages from 100 and 140. An offer that was too dear keeps its turn until the cash suffices.
TEST_F(PackagesTest, OnlyWhatThePlayerCanPayOpensByItself) {
    constexpr int kWorkshop = 5;
    const std::vector<ShopPackage> offers{{"a", kCoinShower, 600, 1, true}, {"b", kWorkshop, 600, 1, true}};
    bags.SetNoviceBagData({Bag("b", kChests)});
    bags.wasShown = false;
    player.UpdateCurrencies(0, 0);
    // Gives the player that cash and returns the price of the package that opens, or an empty text
    // if none does. The bag is checked on the way.
    const auto opens = [&](int cash) {
        player.UpdateCurrencies(0, cash);
        EXPECT_EQ(bags.CheckOpenGiftBag(), cash >= 30) << cash;
        if (!CheckDisplayPackage(false)) return std::string();
        Run(1);
        const std::string price = TextOf("buy/price/cost");
        ClosePopups();
        return price;
    };
    for (const int cash : {29, 30, 99}) {
        shop.StoreShopPackage(offers); // as each visit to the lobby brings
        EXPECT_EQ(opens(cash), "");
        // Having been seen in the shop must not use up an offer's turn to open by itself.
        shop.MarkAllPackageViewed(); // in the shop
    }
    EXPECT_EQ(opens(100), "100") << "it has waited";
    // The first one has had its turn, and 139 is one short of the second.
    EXPECT_EQ(opens(139), "");
    EXPECT_EQ(opens(140), "140");
    // Both have been shown, so no amount of cash brings them again.
    EXPECT_EQ(opens(1000), "");

    // An empty list makes the keeper forget what it has shown. With cash for both, the dearer one
    // opens and the other stays quiet.
    shop.StoreShopPackage({}); // then the same ones are new again, as after a restart
    shop.StoreShopPackage(offers);
    EXPECT_EQ(opens(1000), "140");
    EXPECT_EQ(opens(1000), "") << "the other one is less important";
}

TEST_F(PackagesTest, TheLobbyAdvertisesOnlyBagsThatCanBeHad) {
    ReplyTo("FriendList", FriendListResponse{});
    ReplyTo("ShopInfo", ShopInfoResponse{});
    for (const bool hasStore : {false, true}) {
        if (hasStore) TestStore::Use();
        bags.SetNoviceBagData(
            {{.uuid = "b", .id = kGrowth, .timeRemain = -1, .buyCount = 1}, Bag("a", kChests)});
        // Keeps the bags from opening by themselves over the lobby, whose buttons are to be
        // tapped.
        bags.wasShown = true;
        Open(EWindow::MainPage);
        const auto& buttons = Find("gift").Children();
        EXPECT_EQ(buttons.size(), hasStore ? 2u : 1u);
        Run(1);
        // The last button belongs to the bag for cash, which is there with and without a store.
        // The page number appears when there are two bags to leaf through.
        TapAndWait(*buttons.back()); // they take turns
        ASSERT_TRUE(IsInFront(EWindow::GiftBag));
        EXPECT_EQ(IsSeen("page"), hasStore);
        EXPECT_EQ(TextOf("chest/number"), "Trail chest x10");
        ui->ClearAll();
    }
}

TEST_F(PackagesTest, GiftBagsOpenAtTheOneThatWasTouched) {
    TestStore::Use();
    ReplyTo("FriendList", FriendListResponse{});
    ReplyTo("ShopInfo", ShopInfoResponse{});
    bags.SetNoviceBagData({Bag("a", kChallenger), Bag("b", kGrowth)});
    bags.wasShown = true;
    Open(EWindow::MainPage);
    Run(1);
    const auto& buttons = Find("gift").Children();
    const auto place = [&](int i) { return buttons[std::size_t(i)]->rect->AnchoredPosition().x; };
    // The button that is on show stands near x = 0, the other one beyond it.
    const int seen = place(0) < 1 ? 0 : 1;
    // Waits in small steps until that button starts to move, for at most 5 seconds.
    for (int i = 0; i < 100 && place(seen) < 1; i++) Run(0.05);
    TapAndWait(*buttons[std::size_t(seen)]); // as it slides away
    // The bag must be the one that was under the finger, not the one sliding in: for place 0 the
    // page reads "1/2".
    EXPECT_EQ(TextOf("page"), Concat(seen + 1, "/2"));
    ui->ClearAll();
    // Going there and back twice opens the window on both pages after it was closed on the other
    // one. The page must stand in the middle, with nothing left over from before.
    for (int i : {0, 1, 0, 1}) { // it shrinks away and comes back
        Open(EWindow::GiftBag, ShowOption::Data(NewGiftBagParam{.index = i}));
        const Object& page = Find(i == 0 ? "Challenger" : "Growth");
        EXPECT_NEAR(page.Position().x, Find("pages").Position().x, 0.01f) << i;
        Back();
    }
}

// This bag costs 30 cash: with 29 a popup comes up, with 30 it is bought.
TEST_F(PackagesTest, ABagWithChestsIsPaidWithCash) {
    bags.wasShown = false;
    bags.SetNoviceBagData({Bag("a", kChests)});
    EXPECT_TRUE(bags.CheckOpenGiftBag()) << "that needs no store";
    Open(EWindow::GiftBag, ShowOption::Data(NewGiftBagParam{}));
    EXPECT_EQ(TextOf("chest/number"), "Trail chest x10");
    player.UpdateCurrencies(0, 29);
    TapAndWait("buy");
    EXPECT_TRUE(IsInFront(EWindow::CommonPopup));
    Back();
    player.UpdateCurrencies(0, 30);
    shop.StoreShopPackage({{"next", kCoinShower, 600, 1, true}});
    ReplyTo("ShopBuyPackage",
            GetShopPackageResponse{.rewardItems = {{.type = ERewardItemType::Coin, .num = 4000}},
                                   .chestRewardItems = {{.type = ERewardItemType::Coin, .num = 200}},
                                   .coin = 4200,
                                   .packageInfo = shop.shopPackageList});
    TapAndWait("buy", 3);
    EXPECT_FALSE(IsOpen(EWindow::GiftBag));
    EXPECT_TRUE(IsInFront(EWindow::OpenBox)) << "the next offer waits";
    // The balance is 4,200 at once, but the purse leaves out the 200 that are in the chest.
    EXPECT_EQ(NeedChild(NeedDeep(ui->Owner(), "rewards"), "purse/number").Need<Text>().Shown(), "4,000")
        << "the chest is still closed";
    EXPECT_TRUE(bags.GiftBagList.empty());
    EXPECT_EQ(player.cash, 0);
}

TEST_F(PackagesTest, AGiftBagThatWasBoughtLeaves) {
    // The second bag is Growth, so it is sold first, as the last page.
    bags.SetNoviceBagData({Bag("a", kChallenger), Bag("b", kGrowth)});
    TestStore::Use();
    for (int left : {1, 0}) {
        Open(EWindow::GiftBag, ShowOption::Data(NewGiftBagParam{.index = 7})); // past the end: the last one
        ASSERT_EQ(TextOf("page"), Concat(left + 1, "/", left + 1));
        // Set in each round, since the round before ended with a reply that accepts the order.
        ReplyTo("ShopOrderVerify", EErrorCode::OrderVerifyFailed);
        const auto buy = [&] {
            Run(2); // it has come by itself
            Tap(Find(left == 1 ? "Growth/buy" : "Challenger/buy"));
        };
        buy();
        Run(1);
        EXPECT_TRUE(IsInFront(EWindow::CommonPopup));
        // A refused payment must leave the bag where it is, to be bought after the message is
        // closed.
        EXPECT_EQ(int(bags.GiftBagList.size()), left + 1);
        TapAndWait("ok");
        ReplyTo("ShopOrderVerify", PurchaseVerifyResponse{});
        buy();
        Run(3);
        EXPECT_FALSE(IsInFront(EWindow::GiftBag));
        // A fresh list from the shop must not bring a sold bag back.
        bags.SetShopBagData({}); // as each visit to the lobby brings
        EXPECT_EQ(int(bags.GiftBagList.size()), left);
    }
}
