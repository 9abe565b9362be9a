// What costs something, in the whole game, with servers whose answers get lost or late.
#include "common/records/AccountRecords.h"
#include "common/records/ActivityRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "engine/canvas/Text.h"
#include "game/api/ActivityRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/data/Sync.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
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

class LostAnswersTest : public PlayTest {
protected:
    using Wallet = std::pair<std::int64_t, std::int64_t>;

    template <class F> auto OnServer(F look) {
        server::Visit visit(servers->Now().store, {ParseNumber<server::PlayerId>(Player().userId).value()});
        return look(visit);
    }
    Wallet Kept() {
        return OnServer([](server::Visit& visit) {
            return Wallet(visit.Mine<server::Wallet>().coin, visit.Mine<server::Wallet>().cash);
        });
    }
    void GiveMoney() {
        OnServer([](server::Visit& visit) {
            visit.Mine<server::Wallet>() = {.coin = 50'000, .cash = 1'000};
            visit.Save();
            return 0;
        });
        Sync::Ask();
        Until([] { return Player().cash == 1'000; });
    }
    // A board of chests.
    void MeetTreasure() {
        do {
            servers->ahead += kWeek;
            GameFramework::ReloadGame();
            Until([] { return !GameFramework::IsLoginSuccess; });
            UntilShown(EWindow::BowlingChallenge); // it greets whoever comes back
        } while (!Treasures().luckyData || Treasures().luckyData->luckyType != ELuckyTreasureType::Old);
        Press("back");
        UntilShown(EWindow::MainPage);
    }
    // Gives this answer to whatever is asked, for so long.
    void AnswerFor(double seconds, const char* answer = "ok") {
        for (int frame = 0; frame < int(seconds * 50); frame++) {
            Frames(1);
            if (WindowBase* question = Question(); question && question->IsInteractable())
                Press(*question->Owner().FindDeep(answer));
        }
    }
};

}

TEST_F(LostAnswersTest, CostAndCountOnce) {
    MeetTreasure();
    UIManager& ui = UIManager::Instance();
    const auto spins = [&] {
        return OnServer([](server::Visit& v) { return server::CountOf(v, v.me, server::Deed::WheelSpin); });
    };
    for (Spoil how : {Spoil::Cut, Spoil::Garble, Spoil::Delay, Spoil::Double, Spoil::Lose}) {
        SCOPED_TRACE(int(how));
        GiveMoney();
        CloseWhatCovers();
        ui.ShowWindow(EWindow::Wheel, ShowOption::Data(WheelWindowData{EWheelType::SuperWheel}));
        UntilShown(EWindow::Wheel);
        const auto before = spins();
        servers->transport.SpoilNext("SpinReceive", how, 12);
        Press(*Find("super").FindDeep("spin"));
        AnswerFor(50);
        EXPECT_EQ(spins(), before + 1);
        EXPECT_EQ(Wallet(Player().coin, Player().cash), Kept());

        // Only a board with an opened chest can be changed for a new one.
        NetworkManager::LuckTreasureRewardRequest(EActivityType::LuckyTreasure, 0, 0, {});
        Until([] { return !Treasures().luckyData->items.empty(); });
        GiveMoney();
        ui.BackToMainPage();
        CloseWhatCovers();
        WindowBase* treasure = ui.ShowPopupWindow(EWindow::ActivityWnd);
        Until([&] { return treasure->IsInteractable(); });
        const int price = Treasures().luckyData->refreshCost;
        servers->transport.SpoilNext("ActivityRefresh", how, 12);
        Press(treasure->Owner().FindDeep("refresh")->GetInChildren<Button>(true)->Owner());
        AnswerFor(45);
        EXPECT_EQ(Kept().second, 1'000 - price);
        EXPECT_EQ(Wallet(Player().coin, Player().cash), Kept());
    }
}

// The player goes on without an answer.
TEST_F(LostAnswersTest, AreReadAnewOnceTheLineIsBack) {
    MeetTreasure();
    GiveMoney();
    CloseWhatCovers();
    WindowBase* treasure = UIManager::Instance().ShowPopupWindow(EWindow::ActivityWnd);
    Until([&] { return treasure->IsInteractable(); });
    servers->transport.SpoilNext("ActivityRewrad", Spoil::Cut);
    engine::Object& chest = *treasure->Owner().FindDeep("cells")->Children()[0];
    Press(chest);
    Until([&] { return Kept().second < 1'000; });
    servers->transport.isDown = true;
    Until([] { return Question() && Question()->IsInteractable(); });
    GoBack();
    Frames(30 * 50);
    servers->transport.isDown = false;
    const auto isOpen = [&] { return chest.FindDeep("claimed")->IsActive(); };
    EXPECT_FALSE(isOpen());
    Until(isOpen);
    EXPECT_EQ(Wallet(Player().coin, Player().cash), Kept());
}

TEST_F(LostAnswersTest, LoseNothingOnceThePlayerSignsInAnew) {
    const auto chests = [&] {
        return OnServer([](server::Visit& v) { return server::CountOf(v, v.me, server::Deed::Chest); });
    };
    for (Spoil how : {Spoil::Cut, Spoil::Lose}) {
        for (const char* answer : {"ok", "no"}) {
            SCOPED_TRACE(answer);
            GiveMoney();
            WindowBase* sale = UIManager::Instance().ShowPopupWindow(EWindow::GainEquipBox);
            Until([&] { return sale->IsInteractable(); });
            const auto before = chests();
            servers->transport.SpoilNext("ShopUnlockBox", how);
            Press(sale->Owner().FindDeep("one")->GetInChildren<Button>(true)->Owner());
            AnswerFor(45, answer);
            EXPECT_EQ(chests(), before + 1);
            EXPECT_EQ(Wallet(Player().coin, Player().cash), Kept());
            UIManager::Instance().CloseAllPopupWindow();
            UntilShown(EWindow::MainPage);
        }
    }
}

// Untouched: the game asks again by itself.
TEST_F(LostAnswersTest, CostOnceHoweverLongTheLineIsAway) {
    const auto chests = [&] {
        return OnServer([](server::Visit& v) { return server::CountOf(v, v.me, server::Deed::Chest); });
    };
    GiveMoney();
    CloseWhatCovers();
    const WindowBase* sale = UIManager::Instance().ShowPopupWindow(EWindow::GainEquipBox);
    Until([&] { return sale->IsInteractable(); });
    const auto before = chests();
    servers->transport.SpoilNext("ShopUnlockBox", Spoil::Cut);
    Press(sale->Owner().FindDeep("one")->GetInChildren<Button>(true)->Owner());
    Until([&] { return chests() > before; });
    BeWithoutLine(20);
    Until([] { return UIManager::Instance().GetPopupWindow(EWindow::OpenBox); });
    EXPECT_EQ(chests(), before + 1);
    EXPECT_EQ(Wallet(Player().coin, Player().cash), Kept());
}

TEST_F(LostAnswersTest, BringASeasonsRewardOnce) {
    for (const char* route : {"MatchGetSeasonInfo", "SeasonResult"}) {
        SCOPED_TRACE(route);
        OnServer([](server::Visit& visit) {
            visit.Mine<server::Profile>().eloScore += 50;
            server::NoteRating(visit, visit.me);
            visit.Save();
            return 0;
        });
        const std::int64_t coins = Kept().first;
        servers->transport.SpoilNext(route, Spoil::Cut);
        Clock::Advance(float(Player().seasonUpdateRemain.Left()));
        Until([] { return bool(Player().seasonRewardInfo); });
        UIManager::Instance().ShowWindow(EWindow::ChooseLevel); // it waits for the player to come back
        Frames(50);
        UIManager::Instance().BackToMainPage();
        Until([] { return UIManager::Instance().GetPopupWindow(EWindow::SeasonReward); });
        const Wallet kept = Kept();
        EXPECT_GT(kept.first, coins);
        EXPECT_EQ(Wallet(Player().coin, Player().cash), kept);
        UIManager::Instance().CloseAllPopupWindow();
        Until([] { return UIManager::Instance().GetPopupWindow(EWindow::OpenBox); });
        UIManager::Instance().GetPopupWindow(EWindow::OpenBox)->Close();
        Frames(2000);
        EXPECT_FALSE(UIManager::Instance().GetPopupWindow(EWindow::SeasonReward));
        EXPECT_EQ(Kept(), kept);
        UIManager::Instance().CloseAllPopupWindow(); // the gift of the day
    }
}

TEST_F(LostAnswersTest, CountWhatWasBoughtFromWhatThePlayerHad) {
    constexpr int kCoinShower = 1; // 30,000 coins
    GiveMoney();
    CloseWhatCovers();
    OnServer([](server::Visit& visit) {
        visit.Mine<server::Profile>().signInDays = 2; // newcomers have no offers
        visit.Save();
        return 0;
    });
    NetworkManager::GetShopInfo({});
    const auto& offers = Module<ShopDataKeeper>::Instance()->shopPackageList;
    Until([&] { return !offers.empty(); });
    const WindowBase* offer = UIManager::Instance().ShowPopupWindow(
        EWindow::PackagePopup,
        ShowOption::Data(PackagePopupWindowData{*std::ranges::find(offers, kCoinShower, &ShopPackage::id)}));
    servers->transport.isDown = true;
    Press(*offer->Owner().FindDeep("buy"));
    Frames(35 * 50);
    servers->transport.isDown = false;
    const RewardPanel& panel = *UIManager::Instance().Owner().GetInChildren<RewardPanel>(true);
    const Object& purse = *panel.Owner().Find("purse");
    Until([&] { return purse.IsActive(); });
    const auto shown = [&] { return purse.Find("number")->Need<Text>().Shown(); };
    EXPECT_THAT(shown(), testing::StartsWith("50,"));
    Frames(75);
    EXPECT_EQ(shown(), "80,000");
}

// The first change of a ball's points is free.
TEST_F(LostAnswersTest, LeavePricesTrue) {
    static constexpr int kPebble = 42, kReady = 4;
    GiveMoney();
    OnServer([](server::Visit& visit) {
        std::erase(visit.Mine<server::Profile>().tutorials, int(ETutorialType::EquipLevelup));
        server::Give(visit, EItemType::Equip, kPebble, 1);
        std::ranges::find(server::MyEquipment(visit).owned, kPebble, &EquipItem::id)->exp = kReady;
        visit.Save();
        return 0;
    });
    Sync::Ask();
    const EquipDataKeeper& balls = *Module<EquipDataKeeper>::Instance();
    Until([&] { return balls.GetBall(kPebble); });
    CloseWhatCovers();
    Player().guideEquip = true; // as a sign-in would tell
    const WindowBase* window = UIManager::Instance().ShowPopupWindow(
        EWindow::EquipLevelup, ShowOption::Data(*balls.GetBall(kPebble)));
    Press(*window->Owner().FindDeep("fuse"));
    const engine::Object& change = *window->Owner().FindDeep("reset");
    const auto hasPrice = [&] {
        const int price = Module<GameDataHub>::Instance()->GlobalConfig()->resetAttrCost;
        return std::ranges::any_of(change.AllInChildren<Text>(false),
                                   [&](const Text* text) { return text->Shown() == std::to_string(price); });
    };
    EXPECT_FALSE(hasPrice());
    servers->transport.SpoilNext("EquipmentResetAttr", Spoil::Garble);
    Press(change.GetInChildren<Button>(true)->Owner());
    Until([] { return Question() && Question()->IsInteractable(); });
    GoBack();
    Until(hasPrice);
}
