/*
 * Plays the shop through its windows against queued server answers. A test fills the purse and
 * stores a list of chests, queues an answer with ReplyTo, taps, and then compares the purse, the
 * window in front and the words on screen. The shop keeper is the same instance that the windows
 * read, so a list stored by a test reaches an open window without a request. An answer has to be
 * queued before the tap or the wait that asks for it, and time passes only as the test runs it.
 * Chests are looked up by id at each use, because a new list can put another chest into the same
 * place.
 */
#include "common/tables/GlobalConfigData.h"
#include "engine/base/Localization.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "game/shop/PackageGenerator.h"
#include "game/shop/ShopChestItems.h"
#include "game/ui/cells/MaterialPurchase.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"
#include "tools/stage/LayoutRules.h"

using namespace engine;

namespace game {

namespace {

constexpr int kTrail = 11, kSummit = 20, kSunset = 13, kOther = 14, kVideo = 15; // chests in Shop
// Ten cost as much as nine single ones: 9 * 900 = 8,100.
constexpr int kOneTrail = 900, kTenTrails = 8'100;                               // what they cost, in coins

class ShopWindowTest : public GameWindowTest {
protected:
    UserInfoKeeper& player = Player();
    ShopDataKeeper& shop = *Module<ShopDataKeeper>::Instance();

    // The sums in the tests start from these 10,000 coins and 1,000 cash; one chest at 900 leaves
    // 9,100. The ids are out of numerical order on purpose, so that a sorted display can't pass
    // for the server's order.
    ShopWindowTest() {
        player.UpdateCurrencies(10'000, 1'000);
        player.questStatus = -1;
        shop.StoreShopData({.boxInfo = {{.id = kSunset}, {.id = kTrail}, {.id = kSummit}}});
    }

    // The shop is a page of the lobby, so its own data travels inside the lobby's. Without an
    // argument the chests are shown.
    void OpenShop(ShopWindowData data = {EShopPage::Box}) {
        Open(EWindow::MainPage, ShowOption::Data(MainLobbyWindowData{ELobbyPage::Shop, data}));
    }
    // The flag and the offers have to be in place before the window opens; the second afterwards
    // gives the guide time to appear.
    void OpenWithGuide(const ShopInfoResponse& offers) { // to the free chest
        player.guideChest = true;
        shop.StoreShopData(offers);
        OpenShop();
        Run(1);
    }
    // The Run(0) lets the press be handled before the release comes. Nothing runs after the
    // release, so the caller has to let time pass before it looks at the result.
    void TouchAt(Vec2 place) { // whatever lies there
        Input::Press(0, place);
        Run(0);
        Input::Release(0, place);
    }
    Object& OpenCoinPacks() { // gives the button that buys the first one
        OpenShop(ShopWindowData{EShopPage::Currency, CurrencyType::Coin});
        // The answer carries the new balances, not the amounts bought: 10,000 coins and 1,000 cash
        // become exactly 12,000 and 990.
        ReplyTo("ShopBuyCoin", BuyShopCurrencyResponse{12'000, 990});
        return NeedChild(*FindText(LocalizeKey::Get("shop_coin_1")).Parent(), "buy");
    }
    // One answer stands for the whole purchase, whether one chest or ten are bought: 1,000 cash
    // becomes 1,007 either way.
    void FillChests() { // each with 7 cash
        ReplyTo("ShopUnlockBox",
                GetShopBoxResponse{.rewardItems = {{.type = ERewardItemType::Cash, .num = 7}}});
    }
    std::vector<int> Chests() { // that are offered, from the first
        std::vector<int> ids;
        // Inactive cells are passed over before their row is read, so a hidden cell never counts
        // as an offer.
        for (ShopBoxItem* cell : Find("chests").AllInChildren<ShopBoxItem>())
            if (cell->IsActive()) ids.push_back(cell->Row()->id);
        return ids;
    }
    // Throws when the chest is not on offer, so a test stops there instead of tapping something
    // else. Ask again after a new list rather than keeping the result, since the cell may then
    // show another chest.
    Object& Control(int chest, std::string_view name) {
        for (ShopBoxItem* cell : Find("chests").AllInChildren<ShopBoxItem>())
            if (cell->IsActive() && cell->Row()->id == chest) return NeedDeep(cell->Owner(), name);
        throw Fault("no such chest");
    }
};

// The second list arrives while the window is open, and no time is run before the check, so the
// cells have to follow at once. It keeps two of the old chests, between and after new ones.
TEST_F(ShopWindowTest, ChestsStandAsTheServerSays) {
    OpenShop();
    EXPECT_THAT(Chests(), testing::ElementsAre(kSunset, kTrail, kSummit));
    // More of a kind than there were before.
    shop.StoreShopData({.boxInfo = {{.id = kOther}, {.id = kTrail}, {.id = kVideo}, {.id = kSummit}}});
    EXPECT_THAT(Chests(), testing::ElementsAre(kOther, kTrail, kVideo, kSummit));
}

// A new list must not reset what the player has chosen, but a new visit must: plus makes 2, the
// list leaves it at 2, and the way through ChooseLevel brings back 1.
TEST_F(ShopWindowTest, EachVisitBeginsWithOneOfAMaterial) {
    // Looked up at each use, as another window comes between the two visits.
    const auto offer = [this]() -> Object& {
        return ui->GetTop()->Owner().AllInChildren<MaterialPurchase>(false).at(0)->Owner();
    };
    const auto number = [&] { return NeedDeep(offer(), "number").Need<InputField>().Value(); };
    OpenShop({EShopPage::UpgradeMaterial});
    Tap(NeedDeep(offer(), "plus"));
    shop.StoreShopData({.boxInfo = {{.id = kTrail}}});
    EXPECT_EQ(number(), "2") << "under the player's finger";
    Open(EWindow::ChooseLevel);
    OpenShop({EShopPage::UpgradeMaterial});
    EXPECT_EQ(number(), "1");
}

TEST_F(ShopWindowTest, AChestIsPaidForAndOpened) {
    OpenShop();
    FillChests();
    // Leaves 4,900 after the purchase, enough that no question comes first, unlike the test where
    // only 500 would be left.
    player.UpdateCurrencies(13'000, 1'000);
    Object& ten = Control(kTrail, "ten");
    EXPECT_EQ(TextOf(ten, "cost"), "8,100");
    TapAndWait(ten);
    EXPECT_EQ(player.coin, 13'000 - kTenTrails);
    EXPECT_EQ(player.cash, 1'007);
    EXPECT_EQ(Front(), EWindow::OpenBox);
    // Reads the bar on screen, not the keeper. The two differ for a while: the keeper has 1,007
    // cash as soon as the answer is in, but the bar stays at 1,000 until the player has tapped
    // through the reward and gone back. The coins that were paid show at once.
    const auto inBar = [&](const char* purse) {
        return TextOf(NeedDeep(NeedDeep(ui->GetTop()->Owner(), "topbar"), purse), "value");
    };
    EXPECT_EQ(inBar("coin"), "4,900");
    EXPECT_EQ(inBar("cash"), "1,000") << "nobody has seen the others yet";
    for (int tap = 0; tap < 2; tap++) TapAndWait("tap");
    Back(5);
    EXPECT_EQ(inBar("cash"), "1,007");
}

// Nothing is stored by hand here. The game has to ask for ShopInfo by itself within 61 seconds,
// first with the shop in front and then with ChooseLevel over it.
TEST_F(ShopWindowTest, ChestsComeAndGoAtMidnight) {
    OpenShop();
    ReplyTo("ShopInfo", ShopInfoResponse{.boxInfo = {{.id = kTrail}, {.id = kSummit}}});
    Run(61);
    EXPECT_THAT(Chests(), testing::ElementsAre(kTrail, kSummit)) << "in sight";
    Open(EWindow::ChooseLevel);
    ReplyTo("ShopInfo", ShopInfoResponse{.boxInfo = {{.id = kTrail}}});
    Run(61);
    OpenShop();
    EXPECT_THAT(Chests(), testing::ElementsAre(kTrail)) << "behind another window";
}

TEST_F(ShopWindowTest, NearlyAllCoinsAreSpentOnlyAfterAQuestion) {
    OpenShop();
    // 8,600 coins against a price of 8,100. The purse must stay whole while the question stands,
    // and only ok takes the price.
    player.UpdateCurrencies(kTenTrails + 500, 0);
    FillChests();
    TapAndWait(Control(kTrail, "ten"));
    EXPECT_EQ(TextOf("content"), "Spend 8,100 coins on this?");
    EXPECT_EQ(player.coin, kTenTrails + 500);
    TapAndWait("ok");
    EXPECT_EQ(player.coin, 500);
}

TEST_F(ShopWindowTest, TheLastFewCoinsAreSpentAtOnce) {
    OpenShop();
    // 900 of 950 is about 95 percent, and 8,100 of 8,600 in the test above about 94. The share
    // spent can't be what decides whether to ask, as only the larger sum brings the question.
    player.UpdateCurrencies(kOneTrail + 50, 0);
    FillChests();
    TapAndWait(Control(kTrail, "one"));
    EXPECT_EQ(player.coin, 50);
}

// The same coin range is worded in two places, in the cell and in the popup behind its board, so a
// change to the words touches both.
TEST_F(ShopWindowTest, AChestTellsAllThatItHolds) {
    OpenShop();
    EXPECT_THAT(Control(kTrail, "description").Need<engine::Text>().Shown(),
                testing::EndsWith(", and 150 to 350 coins"));
    TapAndWait(Control(kTrail, "board"));
    EXPECT_EQ(TextOf("each"), "Each holds 1 of these, and 150 to 350 coins");
}

// A list that comes meanwhile puts another chest in its place.
TEST_F(ShopWindowTest, TheChestUnderTheFingerIsBought) {
    shop.StoreShopData({.boxInfo = {{.id = kTrail}}});
    OpenShop();
    FillChests();
    // A point on the screen, taken while kTrail still stands there. The release goes to the same
    // point after the cell has changed.
    const Vec2 place = Canvas::Main().ToScreen(Control(kTrail, "one").Position());
    Input::Press(0, place);
    // The press must be handled before the new list comes, and the next Run(0) lets that list
    // settle before the release. What counts is the chest that was pressed, so kTrail's 900 coins
    // go and 9,100 are left.
    Run(0);
    shop.StoreShopData({.boxInfo = {{.id = kSummit}}});
    Run(0);
    Input::Release(0, place);
    Run(1);
    EXPECT_EQ(player.coin, 10'000 - kOneTrail);
    EXPECT_EQ(player.cash, 1'007);
}

TEST_F(ShopWindowTest, WhoeverWantsABallCanPayForAChest) {
    player.questStatus = 0;
    // Starts from the configured coins of a new player, so this also fails if they ever drop below
    // the 2,500 that this chest costs.
    player.UpdateCurrencies(Module<GameDataHub>::Instance()->GlobalConfig()->initCoins, 0);
    const auto before = player.coin;
    FillChests();
    Open(EWindow::GainEquipBox);
    TapAndWait("one");
    EXPECT_EQ(player.coin, before - 2'500);
    EXPECT_EQ(player.cash, 7);
    EXPECT_EQ(Front(), EWindow::OpenBox);
    EXPECT_FALSE(IsOpen(EWindow::GainEquipBox));
    ClosePopups();
    EXPECT_EQ(Front(), EWindow::Quest) << "whether it was worth it";
}

TEST_F(ShopWindowTest, TheGuideGoesWithTheFreeChest) {
    OpenWithGuide({.boxInfo = {{.id = kVideo, .remainCount = 3}, {.id = kTrail}}});
    Object& bubble = FindText(LocalizeKey::Get("guide_free_chest"));
    FillChests();
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    // Only 0.2 seconds pass, so the bubble has to go with the tap itself and can't wait for the
    // chest to be opened.
    TapAndWait(Control(kVideo, "one"), 0.2);
    EXPECT_FALSE(bubble.IsActive());
}

// Its words say "Open it!", and newcomers do as they are told.
TEST_F(ShopWindowTest, TheGuidesWordsNeverLeadToAPrice) {
    player.guideChest = true;
    shop.StoreShopData({.boxInfo = {{.id = kVideo, .remainCount = 3}, {.id = kTrail}, {.id = kSummit}}});
    FillChests();
    // Words differ in length and the layout shifts with the screen, so the guide is tried in each
    // language at four sizes, tall and wide.
    for (const std::string& language : Localization::Languages())
        for (auto [width, height] : {std::pair{405, 720}, {1920, 1080}, {480, 640}, {540, 960}}) {
            SCOPED_TRACE(Concat(language, ", ", width, " by ", height));
            // Closes the windows before language and size change, so that the shop is opened
            // afresh under both.
            ui->ClearAll();
            Localization::SetLanguage(language);
            Screen::SetSize(width, height);
            OpenShop();
            Run(1);
            // First the picture is searched for prices that the guide covers; then its parts are
            // really tapped, after short and long pauses, in case a tap goes through.
            EXPECT_THAT(PricesUnderGuides(LookAtScreen()), testing::IsEmpty());
            for (const char* part : {"words", "arrow"}) {
                Object& said = NeedDeep(NeedChild(ui->Owner(), "guide"), part);
                for (const double pause : {0.1, 1., 3.}) {
                    Tap(said);
                    Run(pause);
                }
                EXPECT_TRUE(said.IsActive()) << part;
            }
        }
    // One sum for all rounds together: a single tap that bought something anywhere would show
    // here.
    EXPECT_EQ(player.coin, 10'000);

    // Who wants another chest can have it.
    for (const int left : {10'000, 10'000 - kOneTrail}) { // the first tap only ends the guide
        TapAndWait(Control(kTrail, "one"));
        EXPECT_EQ(player.coin, left);
    }
}

// The guide uses up the back key, so the window beneath stays open.
TEST_F(ShopWindowTest, TheBackKeyEndsTheGuideAsATapBesideIt) {
    OpenWithGuide({.boxInfo = {{.id = kVideo, .remainCount = 3}, {.id = kTrail}}});
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    Object& bubble = FindText(LocalizeKey::Get("guide_free_chest"));
    Back();
    EXPECT_FALSE(bubble.IsActive());
    EXPECT_EQ(Front(), EWindow::MainPage);
}

TEST_F(ShopWindowTest, WhoCanNotPayIsLedToTheCoins) {
    // One coin short, 899 against 900. The refusal comes before any request is sent, and ok in the
    // popup leads on to the coin packs.
    player.UpdateCurrencies(kOneTrail - 1, 1'000);
    OpenShop();
    TapAndWait(Control(kTrail, "one"));
    EXPECT_EQ(TimesAsked("ShopUnlockBox"), 0);
    TapAndWait("ok");
    EXPECT_TRUE(IsSeen("coins"));
    EXPECT_GT(Find("coins").rect->WorldCorners()[2].y, 0) << "they are in sight";
}

TEST_F(ShopWindowTest, WithoutAStoreThereIsNothingForRealMoney) {
    constexpr int kCoinShower = 1, kCometBall = 3; // packages: for 100 cash, and for real money
    // With a store both packages are offered and coins have their own tab. Without one only the
    // package for cash is left, the tab is gone, and the coin packs move in beside the offers.
    for (const bool hasStore : {true, false}) {
        if (hasStore)
            TestStore::Use();
        else
            TestStore::End();
        shop.StoreShopPackage({{"a", kCoinShower, 600, 1, true}, {"b", kCometBall, 600, 1, true}});
        OpenShop({EShopPage::Package});
        EXPECT_EQ(Find("offers").AllInChildren<PackageGenerator>(false).size(), hasStore ? 2u : 1u);
        EXPECT_EQ(IsSeen("currencyTab"), hasStore);
        EXPECT_EQ(Find("packages").FindDeep("coinPacks") != nullptr, !hasStore) << "beside the offers";
        // The way to more cash must not end at a shop that can't sell any, so without a store it
        // leads to the bonus window.
        ui->GoToCashShop();
        Run(1);
        EXPECT_EQ(Front(), hasStore ? EWindow::MainPage : EWindow::Bonus);
        ui->ClearAll();
    }
}

TEST_F(ShopWindowTest, PricesFollowThePurse) {
    const auto colour = [&] {
        return NeedDeep(Control(kTrail, "one"), "cost").GetInChildren<engine::Text>(true)->color;
    };
    OpenShop();
    const Color fair = colour();
    // Empty first and then full again, so the colour has to change and also come back.
    for (int coins : {0, 10'000}) {
        player.UpdateCurrencies(coins, 1'000);
        // Raised after the purse is set, so that whoever listens reads the new amount.
        RaiseMoneyChanged();
        EXPECT_EQ(colour() == fair, coins > 0) << coins;
    }
}

TEST_F(ShopWindowTest, ARefusedChestCostsNothing) {
    OpenShop();
    ReplyTo("ShopUnlockBox", EErrorCode::ProductNotFound);
    TapAndWait(Control(kTrail, "one"), 0.5);
    EXPECT_EQ(Tip(), "This offer has ended.");
    EXPECT_EQ(player.coin, 10'000);
}

TEST_F(ShopWindowTest, WhatHasEndedIsOfferedNoMore) {
    // Both answers wait before the tap: the refusal, and then a list without kSummit. The popup
    // for a chest that is gone has to close by itself.
    ReplyTo("ShopUnlockBox", EErrorCode::ProductNotFound);
    ReplyTo("ShopInfo", ShopInfoResponse{.boxInfo = {{.id = kTrail}}});
    OpenShop();
    Open(EWindow::ShopChestPopup, ShowOption::Data(RowOf<ShopData>(kSummit)));
    Run(1);
    TapAndWait(NeedDeep(ui->Front()->Owner(), "one"));
    EXPECT_EQ(Front(), EWindow::MainPage);
}

// The answer to an earlier try was lost.
TEST_F(ShopWindowTest, AFreeChestThatWasOpenedHasItsPrice) {
    const ShopInfoResponse offers{.boxInfo = {{.id = kVideo}}};
    ReplyTo("ShopInfo", offers);
    ReplyTo("ShopUnlockBox", EErrorCode::ProductNotFound);
    OpenWithGuide(offers);
    // The stored list and the queued one are the same, so different data can't explain the new
    // label: the refused tap has to end the free opening.
    const auto label = [&] { return TextOf(Control(kVideo, "one"), "label"); };
    EXPECT_EQ(label(), LocalizeKey::freeOpen());
    TapAndWait(Control(kVideo, "one"));
    EXPECT_EQ(label(), LocalizeKey::getOne());
}

TEST_F(ShopWindowTest, VideosOpenAChestAgainAndAgain) {
    TestVideos::Use();
    // The button needs both no wait and something left: 30 seconds with 2 left is refused, 0
    // seconds with 2 left is allowed. The half second run here is far too short to use up the 30.
    const auto offer = [this](std::int64_t wait, int left) {
        shop.StoreShopData({.boxInfo = {{.id = kVideo, .adRemainCD = wait, .remainCount = left}}});
        Run(0.5);
        return Control(kVideo, "watch").Need<Button>().IsInteractable();
    };
    OpenShop();
    EXPECT_FALSE(offer(30, 2));
    EXPECT_FALSE(offer(30, 0));
    EXPECT_TRUE(offer(0, 2));
    EXPECT_EQ(Control(kVideo, "left").Need<Text>().Shown(), "2/5");
    ReplyTo("ShopUnlockBox", GetShopBoxResponse{.rewardItems = {{.type = ERewardItemType::Coin, .num = 200}},
                                                .adRemainCD = 900,
                                                .remainCount = 1});
    TapAndWait(Control(kVideo, "watch"));
    EXPECT_EQ(player.coin, 10'200);
    EXPECT_EQ(Front(), EWindow::OpenBox);
}

// The server keeps saying of the chest for a video that there is nothing to wait for, and nothing left.
TEST_F(ShopWindowTest, AsksForNewsNowAndThenOnly) {
    TestVideos::Use();
    shop.StoreShopData({.boxInfo = {{.id = kVideo}}});
    ReplyTo("ShopInfo", ShopInfoResponse{.boxInfo = {{.id = kVideo}}});
    OpenShop();
    // Forgets what was asked while opening, so that only the 25 seconds count. Two or three
    // requests in that time mean that a chest with no wait must not trigger one in each frame.
    received.clear();
    Run(25);
    EXPECT_THAT(TimesAsked("ShopInfo"), testing::AllOf(testing::Ge(2), testing::Le(3)));
}

TEST_F(ShopWindowTest, WithoutVideosNothingIsOfferedForThem) {
    // Three are left and there is no wait, so only the lack of videos can hide the button. Buying
    // ten stays possible.
    shop.StoreShopData({.boxInfo = {{.id = kVideo, .remainCount = 3}}});
    OpenShop(ShopWindowData{EShopPage::Box});
    EXPECT_FALSE(Control(kVideo, "watch").IsActive());
    EXPECT_TRUE(Control(kVideo, "ten").IsActive());
    ui->ShowLackCashPopup();
    Run(1);
    EXPECT_FALSE(IsSeen("video"));
}

TEST_F(ShopWindowTest, CashBuysCoins) {
    TapAndWait(OpenCoinPacks());
    EXPECT_EQ(player.coin, 12'000);
    EXPECT_EQ(player.cash, 990);
}

TEST_F(ShopWindowTest, WhoTapsOnBuysOnceAndIsAsked) {
    const Object& buy = OpenCoinPacks();
    const Rect rect = buy.rect->LocalRect();
    for (float height : {0.05f, 0.5f, 0.95f}) // above its lower edge
        for (double pause : {0.1, 0.5, 0.9}) {
            Run(2);
            received.clear();
            // A fixed point, worked out before the first tap. Later taps fall on whatever has
            // opened over the button, as those of an impatient player do.
            const Vec2 place =
                Canvas::Main().ToScreen(buy.ToWorld({rect.Center().x, rect.y + height * rect.height, 0}));
            for (int tap = 0; tap < 30; tap++) {
                TouchAt(place);
                Run(pause);
            }
            // Of 30 taps only the first may buy. The rest must neither buy nor close the question,
            // which still has to be in front for ok to make the second purchase.
            EXPECT_EQ(TimesAsked("ShopBuyCoin"), 1) << height << ", " << pause;
            ASSERT_EQ(Front(), EWindow::CommonPopup);
            TapAndWait("ok");
            EXPECT_EQ(TimesAsked("ShopBuyCoin"), 2);
            TouchAt({1, 1}); // closes what shows the coins
        }
}

}

}
