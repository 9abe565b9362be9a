// What costs something, in the whole game, with servers whose answers get lost or late.
#include "common/records/AccountRecords.h"
#include "common/records/ActivityRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "engine/canvas/Text.h"
#include "game/api/ActivityRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/core/util/Need.h"
#include "game/data/Sync.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/openings/ShopWindowData.h"
#include "game/ui/openings/WheelWindowData.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Leagues.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;

namespace {

constexpr double kWeek = 7 * 24 * 3600;

// Compares two views of the same player: what the server keeps and what the game shows. The tests
// spoil an answer on its way, let the game recover, then check that the server did the deed once
// and that both views agree.
class LostAnswersTest : public PlayTest {
protected:
    // ---- what the server keeps of the player
    server::Visit Look() { return {servers->Now().store, {Me()}}; }
    // Returns a copy, so a wallet stored by a test keeps its numbers while the server goes on.
    server::Wallet Kept() { return Look().Mine<server::Wallet>(); }
    std::int64_t TimesDone(server::Deed deed) {
        server::Visit visit = Look();
        return server::CountOf(visit, visit.me, deed);
    }
    void ExpectToldMoney() { // that the game shows what the server keeps
        EXPECT_EQ(Player().coin, Kept().coin);
        EXPECT_EQ(Player().cash, Kept().cash);
    }
    // Sets the money on the server and has the game ask for it, rather than changing the game's
    // side alone, which would leave the two views apart.
    void GiveMoney() {
        OnServer(
            [](server::Visit& visit) { visit.Mine<server::Wallet>() = {.coin = 50'000, .cash = 1'000}; });
        Sync::Ask();
        Until([] { return Player().cash == 1'000; });
    }

    static WindowBase& OpenPopup(EWindow id, ShowOption option = {}) {
        WindowBase* popup = UIManager::Instance().ShowPopupWindow(id, std::move(option));
        if (!popup) throw Fault(Concat("there is no popup ", NameOf(id)));
        // A popup that is still appearing does not take presses yet, so the caller gets it once it
        // does.
        Until([&] { return popup->IsInteractable(); });
        return *popup;
    }
    static void PressIn(const WindowBase& window, const char* part) {
        Press(NeedInside<Button>(PartOf(window.Owner(), part), true).Owner());
    }
    void MeetTreasure() { // a board of chests, which is there in some weeks
        int weeks = 0;
        // Moves the server's clock on by a week and reloads the game until the board is of the old
        // kind. The limit of 100 weeks turns an endless search into a clear failure.
        do {
            if (weeks++ == 100) throw Fault("there is never such a board");
            servers->ahead += kWeek;
            GameFramework::ReloadGame();
            // Waits for the old sign-in to end first. Otherwise what is left from before the
            // reload could be mistaken for the new start.
            Until([] { return !GameFramework::IsLoginSuccess; });
            UntilShown(EWindow::BowlingChallenge); // it greets whoever comes back
        } while (!Treasures().luckyData || Treasures().luckyData->luckyType != ELuckyTreasureType::Old);
        Press("back");
        UntilShown(EWindow::MainPage);
    }
    // Gives this answer to whatever is asked, for so long.
    void AnswerFor(double seconds, const char* answer = "ok") {
        // There are 50 frames to a second, so 45 seconds are 2,250 frames. A question is answered
        // in the first frame in which it can be pressed, and later ones are answered as well.
        for (int frame = 0; frame < int(seconds * 50); frame++) {
            Frames(1);
            if (Question() && Question()->IsInteractable()) AnswerWith(answer);
        }
    }
};

}

TEST_F(LostAnswersTest, CostAndCountOnce) {
    MeetTreasure();
    for (Spoil how : {Spoil::Cut, Spoil::Garble, Spoil::Delay, Spoil::Double, Spoil::Lose}) {
        SCOPED_TRACE(int(how));
        GiveMoney();
        CloseWhatCovers();
        UIManager::Instance().ShowWindow(EWindow::Wheel,
                                         ShowOption::Data(WheelWindowData{EWheelType::SuperWheel}));
        UntilShown(EWindow::Wheel);
        // The server's count grows from round to round, so it is compared with its value just
        // before the spin.
        const auto before = TimesDone(server::Deed::WheelSpin);
        servers->transport.SpoilNext("SpinReceive", how, 12);
        Press(PartOf(Find("super"), "spin"));
        AnswerFor(50);
        EXPECT_EQ(TimesDone(server::Deed::WheelSpin), before + 1);
        ExpectToldMoney();

        // Only a board with an opened chest can be changed for a new one.
        NetworkManager::LuckTreasureRewardRequest(EActivityType::LuckyTreasure, 0, 0, {});
        Until([] { return !Treasures().luckyData->items.empty(); });
        // Brings the cash back to 1,000 after the chest and the spin, so that what is left below
        // shows the price of the new board alone.
        GiveMoney();
        UIManager::Instance().BackToMainPage();
        CloseWhatCovers();
        const WindowBase& treasure = OpenPopup(EWindow::ActivityWnd);
        // Has to be read before the press, since the new board replaces the data that the price
        // comes from.
        const int price = Treasures().luckyData->refreshCost;
        servers->transport.SpoilNext("ActivityRefresh", how, 12);
        PressIn(treasure, "refresh");
        AnswerFor(45);
        EXPECT_EQ(Kept().cash, 1'000 - price);
        ExpectToldMoney();
    }
}

// The player goes on without an answer.
TEST_F(LostAnswersTest, AreReadAnewOnceTheLineIsBack) {
    MeetTreasure();
    GiveMoney();
    CloseWhatCovers();
    const WindowBase& treasure = OpenPopup(EWindow::ActivityWnd);
    servers->transport.SpoilNext("ActivityRewrad", Spoil::Cut);
    engine::Object& chest = ChildOf(PartOf(treasure.Owner(), "cells"), 0);
    Press(chest);
    // The server has taken the payment, but its answer was cut off. Waiting for this before the
    // line goes down makes sure that the deed is done and just the news of it is missing.
    Until([&] { return Kept().cash < 1'000; });
    servers->transport.isDown = true;
    UntilAsked();
    GoBack();
    // Half a minute in which the game may try as it likes but reaches nobody.
    Frames(30 * 50);
    servers->transport.isDown = false;
    const auto isOpen = [&] { return PartOf(chest, "claimed").IsActive(); };
    // No frame has run since the line came back, so this tells the state at the end of the outage:
    // the chest is paid for but still looks closed.
    EXPECT_FALSE(isOpen());
    Until(isOpen);
    ExpectToldMoney();
}

TEST_F(LostAnswersTest, LoseNothingOnceThePlayerSignsInAnew) {
    // Runs all four pairs of a spoilt answer and the player's reply to the question. Whether the
    // player agrees to try again or declines, the chest must be counted and paid for once.
    for (Spoil how : {Spoil::Cut, Spoil::Lose}) {
        for (const char* answer : {"ok", "no"}) {
            SCOPED_TRACE(answer);
            GiveMoney();
            const WindowBase& sale = OpenPopup(EWindow::GainEquipBox);
            const auto before = TimesDone(server::Deed::Chest);
            servers->transport.SpoilNext("ShopUnlockBox", how);
            PressIn(sale, "one");
            AnswerFor(45, answer);
            EXPECT_EQ(TimesDone(server::Deed::Chest), before + 1);
            ExpectToldMoney();
            // Clears away the sale and what the chest has opened, so that the next round starts
            // from the main page.
            UIManager::Instance().CloseAllPopupWindow();
            UntilShown(EWindow::MainPage);
        }
    }
}

// Untouched: the game asks again by itself.
TEST_F(LostAnswersTest, CostOnceHoweverLongTheLineIsAway) {
    GiveMoney();
    CloseWhatCovers();
    const WindowBase& sale = OpenPopup(EWindow::GainEquipBox);
    const auto before = TimesDone(server::Deed::Chest);
    servers->transport.SpoilNext("ShopUnlockBox", Spoil::Cut);
    PressIn(sale, "one");
    // The line goes away after the server has done the deed. Had it gone before, a single count
    // would not show that a repeated request is recognised.
    Until([&] { return TimesDone(server::Deed::Chest) > before; });
    BeWithoutLine(20);
    // Nothing is pressed up to here, so the box can open only because the game has asked again and
    // got the answer.
    Until([] { return IsOpen(EWindow::OpenBox); });
    EXPECT_EQ(TimesDone(server::Deed::Chest), before + 1);
    ExpectToldMoney();
}

TEST_F(LostAnswersTest, BringASeasonsRewardOnce) {
    // The game can learn of the season's end by either of these requests, so the answer to each is
    // cut off in turn.
    for (const char* route : {"MatchGetSeasonInfo", "SeasonResult"}) {
        SCOPED_TRACE(route);
        OnServer([](server::Visit& visit) {
            visit.Mine<server::Profile>().eloScore += 50;
            server::NoteRating(visit, visit.me);
        });
        const std::int64_t coins = Kept().coin;
        servers->transport.SpoilNext(route, Spoil::Cut);
        // Jumps to the end of the season by the time that the game itself believes is left.
        Clock::Advance(float(Player().seasonUpdateRemain.Left()));
        Until([] { return Player().seasonRewardInfo.has_value(); });
        UIManager::Instance().ShowWindow(EWindow::ChooseLevel); // it waits for the player to come back
        Frames(50);
        UIManager::Instance().BackToMainPage();
        Until([] { return IsOpen(EWindow::SeasonReward); });
        // Taken once the reward has been added. The comparison at the end of the round shows that
        // nothing is added a second time.
        const server::Wallet kept = Kept();
        EXPECT_GT(kept.coin, coins);
        ExpectToldMoney();
        UIManager::Instance().CloseAllPopupWindow();
        Until([] { return IsOpen(EWindow::OpenBox); });
        WindowBase* chest = UIManager::Instance().GetPopupWindow(EWindow::OpenBox);
        ASSERT_TRUE(chest);
        chest->Close();
        // Forty seconds, in which a reward brought twice would have time to show up.
        Frames(2000);
        EXPECT_FALSE(IsOpen(EWindow::SeasonReward));
        EXPECT_EQ(Kept().coin, kept.coin);
        EXPECT_EQ(Kept().cash, kept.cash);
        UIManager::Instance().CloseAllPopupWindow(); // the gift of the day
    }
}

TEST_F(LostAnswersTest, CountWhatWasBoughtFromWhatThePlayerHad) {
    constexpr int kCoinShower = 1; // 30,000 coins
    GiveMoney();
    CloseWhatCovers();
    // Has to be changed before the shop is asked for, since the list of offers comes with that
    // answer.
    OnServer([](server::Visit& visit) {
        visit.Mine<server::Profile>().signInDays = 2; // newcomers have no offers
    });
    NetworkManager::GetShopInfo({});
    const auto& offers = Module<ShopDataKeeper>::Instance()->shopPackageList;
    Until([&] { return !offers.empty(); });
    const auto coinShower = std::ranges::find(offers, kCoinShower, &ShopPackage::id);
    // Stops the test before the iterator is read, in case the offer is not in the list.
    ASSERT_NE(coinShower, offers.end());
    const WindowBase* offer = UIManager::Instance().ShowPopupWindow(
        EWindow::PackagePopup, ShowOption::Data(PackagePopupWindowData{*coinShower}));
    ASSERT_TRUE(offer);
    servers->transport.isDown = true;
    Press(PartOf(offer->Owner(), "buy"));
    // The purchase is held up for 35 seconds, during which neither the request nor an answer gets
    // through.
    Frames(35 * 50);
    servers->transport.isDown = false;
    const RewardPanel& panel = NeedInside<RewardPanel>(UIManager::Instance().Owner(), true);
    const Object& purse = NeedChild(panel.Owner(), "purse");
    Until([&] { return purse.IsActive(); });
    const auto shown = [&] { return NeedChild(purse, "number").Need<Text>().Shown(); };
    // The purse counts up from the 50,000 that the player had before. Its first steps may already
    // have run, hence only the beginning is compared. A second and a half later it has reached
    // 50,000 + 30,000.
    EXPECT_THAT(shown(), testing::StartsWith("50,"));
    Frames(75);
    EXPECT_EQ(shown(), "80,000");
}

// The first change of a ball's points is free.
TEST_F(LostAnswersTest, LeavePricesTrue) {
    static constexpr int kPebble = 42, kReady = 4;
    GiveMoney();
    // Prepares the ball on the server: the tutorial counts as not yet done, so the first change is
    // free, and the ball has the points that the fusing below needs.
    OnServer([](server::Visit& visit) {
        std::erase(visit.Mine<server::Profile>().tutorials, int(ETutorialType::EquipLevelup));
        server::Give(visit, EItemType::Equip, kPebble, 1);
        std::ranges::find(server::MyEquipment(visit).owned, kPebble, &EquipItem::id)->exp = kReady;
    });
    Sync::Ask();
    const EquipDataKeeper& balls = *Module<EquipDataKeeper>::Instance();
    Until([&] { return balls.GetBall(kPebble); });
    CloseWhatCovers();
    Player().guideEquip = true; // as a sign-in would tell
    const WindowBase* window = UIManager::Instance().ShowPopupWindow(
        EWindow::EquipLevelup, ShowOption::Data(*balls.GetBall(kPebble)));
    ASSERT_TRUE(window);
    Press(PartOf(window->Owner(), "fuse"));
    const engine::Object& change = PartOf(window->Owner(), "reset");
    // The price is recognised by its bare number on the button, so no text there may match it
    // while the change is free.
    const auto hasPrice = [&] {
        const int price = Module<GameDataHub>::Instance()->GlobalConfig()->resetAttrCost;
        return std::ranges::any_of(change.AllInChildren<Text>(false),
                                   [&](const Text* text) { return text->Shown() == std::to_string(price); });
    };
    EXPECT_FALSE(hasPrice());
    // The server carries out the free change, but the game cannot read the answer. The button
    // would go on promising a free one unless the game asks how things stand.
    servers->transport.SpoilNext("EquipmentResetAttr", Spoil::Garble);
    PressIn(*window, "reset");
    UntilAsked();
    GoBack();
    // The player has left the question unanswered, and the price must still appear without another
    // press.
    Until(hasPrice);
}
