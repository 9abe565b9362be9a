// What players have got is seen, whatever comes over it.
#include "game/ui/framework/Unseen.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/ShopTables.h"
#include "engine/canvas/Text.h"
#include "game/api/ShopRoutes.h"
#include "game/data/Sync.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/ui/openings/EquipWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "game/ui/openings/ShopWindowData.h"
#include "server/rules/Belongings.h"
#include "tests/game/play/PlayTest.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

class UnseenTest : public PlayTest {
protected:
    static std::vector<RewardItem> Coins(std::initializer_list<int> numbers) {
        std::vector<RewardItem> rewards;
        for (int number : numbers) rewards.push_back({.type = ERewardItemType::Coin, .num = number});
        return rewards;
    }
    // Notes all texts that are on the screen within so many frames.
    void Look(int frames) {
        constexpr int kStep = 5;
        for (int passed = 0; passed < frames; passed += kStep) {
            for (const engine::Text* text : UIManager::Instance().Owner().AllInChildren<engine::Text>(false))
                seen.insert(text->Shown());
            Frames(kStep);
        }
    }
    // Until all these texts were seen, behind whatever comes before them.
    void LookFor(const std::set<std::string>& all) {
        constexpr int kMostTaps = 40;
        for (int taps = 0; taps < kMostTaps && !std::ranges::includes(seen, all); taps++) {
            Look(75);
            if (UIManager::Instance().InFront() != EFront::Page) GoBack();
        }
    }
    static void StartLevel() {
        GameFramework::StartSinglePlay(0);
        Until([] { return Windows::KindOf(Shown()).isLane; });
    }
    static void PlayLevel() {
        StartLevel();
        EXPECT_EQ(UIManager::Instance().InFront(), EFront::Page);
        UIManager::Instance().BackToMainPage();
    }
    static void SignInTwice() { // the first one is given up
        GameFramework::ReloadGame();
        Frames(5);
        SignInAnew();
    }

    static void ExpectReward() { // behind other popups
        const UIManager& ui = UIManager::Instance();
        for (int popups = 0; popups < 10 && ui.InFront() != EFront::Reward; popups++) {
            if (ui.InFront() == EFront::Popup) GoBack();
            Frames(75);
        }
        EXPECT_EQ(ui.InFront(), EFront::Reward);
    }

    static constexpr int kSmallChest = 15;
    std::set<std::string> seen; // texts
};

}

TEST_F(UnseenTest, GiftsAndChestsAreSeenAfterAPlayOrANewSignIn) {
    constexpr int kChest = 101;
    UIManager& ui = UIManager::Instance();
    const std::pair<const char*, void (*)()> interruptions[] = {
        {"play", PlayLevel}, {"sign-in", SignInAnew}, {"two sign-ins", SignInTwice}};
    for (const auto& [name, interrupt] : interruptions) {
        SCOPED_TRACE(name);
        CloseWhatCovers();
        ui.ShowBoxReward({{kChest, Coins({21})}, {kChest, Coins({22, 23})}});
        ui.ShowReward(Coins({11, 12, 13, 14, 15}), {});
        seen.clear();
        Look(50);
        interrupt();
        const std::set<std::string> all{"x11", "x12", "x13", "x14", "x15", "x21", "x22", "x23"};
        LookFor(all);
        EXPECT_THAT(seen, testing::IsSupersetOf(all));
    }
}

TEST_F(UnseenTest, GiftsThatCameTogetherAreSeenAfterAPlay) {
    CloseWhatCovers();
    UIManager::Instance().ShowRewards(Coins({51, 52}));
    PlayLevel();
    const std::set<std::string> all{"x51", "x52"};
    LookFor(all);
    EXPECT_THAT(seen, testing::IsSupersetOf(all));
}

TEST_F(UnseenTest, AChestThatComesOnALaneIsSeenAfterANewSignIn) {
    CloseWhatCovers();
    StartLevel();
    UIManager::Instance().ShowPopupWindow(
        EWindow::OpenBox, ShowOption::Data(OpenBoxWindowData{.rewardList = Coins({41}), .boxId = 101}));
    SignInAnew();
    LookFor({"x41"});
    EXPECT_THAT(seen, testing::Contains("x41"));
}

TEST_F(UnseenTest, AGiftIsSeenAlthoughAPlayBeganBeforeItsAnswer) {
    CloseWhatCovers();
    const WindowBase* question = UIManager::Instance().ShowPopupWindow(
        EWindow::Quest, ShowOption::Data(QuestWindowData{.questId = 11}));
    servers->transport.SpoilNext("AnswerQuest", Spoil::Delay, 1);
    Press(*question->Owner().FindDeep("yes"));
    PlayLevel();
    const std::string paid = Concat('x', Module<GameDataHub>::Instance()->GlobalConfig()->questCashReward);
    Until([&] {
        Look(5);
        return seen.contains(paid);
    });
}

TEST_F(UnseenTest, TheLastSeasonIsSeenAlthoughAPlayBegan) {
    CloseWhatCovers();
    Windows::FillSample(EWindow::SeasonReward);
    Player().tag = 0; // outside the league
    UIManager& ui = UIManager::Instance();
    ui.ShowPopupWindow(EWindow::SeasonReward);
    Player().ClearSeasonReward();
    Frames(5);
    PlayLevel();
    Until([&] { return ui.GetPopupWindow(EWindow::SeasonReward); });
    Look(5);
    EXPECT_THAT(seen, testing::Contains("40,000"));
}

TEST_F(UnseenTest, AnotherChestIsSeenAlthoughAPlayBeganBeforeItsAnswer) {
    CloseWhatCovers();
    UIManager& ui = UIManager::Instance();
    const WindowBase* chest =
        ui.ShowPopupWindow(EWindow::OpenBox, ShowOption::Data(OpenBoxWindowData{Coins({1}), kSmallChest}));
    Frames(50);
    while (!chest->Owner().FindDeep("again")->IsActive()) { // until all of it has been seen
        GoBack();
        Frames(50);
    }
    servers->transport.SpoilNext("ShopUnlockBox", Spoil::Delay, 1);
    Press(chest->Owner().FindDeep("one")->GetInChildren<Button>(true)->Owner());
    PlayLevel();
    Until([&] { return ui.GetPopupWindow(EWindow::OpenBox); });
}

TEST_F(UnseenTest, ABallOfShardsIsSeenAlthoughAPlayBeganBeforeItsAnswer) {
    constexpr int kShards = 201, kEnough = 20; // for any ball of the lowest class
    CloseWhatCovers();
    OnServer([](server::Visit& visit) { server::Give(visit, EItemType::Fragment, kShards, kEnough); });
    Sync::Ask();
    Until([] { return Module<FragmentManager>::Instance()->Count(kShards) == kEnough; });
    UIManager& ui = UIManager::Instance();
    ui.ShowWindow(EWindow::Equip, ShowOption::Data(EquipWindowData{EEquipPage::FragmentPage}));
    UntilShown(EWindow::Equip);
    servers->transport.SpoilNext("FragmentCompoundStage", Spoil::Delay, 1);
    Press("make");
    PlayLevel();
    Until([&] { return ui.InFront() == EFront::Reward; });
}

TEST_F(UnseenTest, AChestWhoseAnswerWasLostIsSeenAfterANewSignIn) {
    CloseWhatCovers();
    const std::int64_t coins = Player().coin;
    bool isLost = false;
    servers->transport.SpoilNext("ShopUnlockBox", Spoil::Cut);
    NetworkManager::GetShopBox(kSmallChest, EGetShopBoxMethod::GetOne,
                               [&](EErrorCode code, auto&&...) { isLost = code != EErrorCode::None; });
    Frames(5); // the server has opened it
    BeWithoutLine(5);
    EXPECT_TRUE(isLost);
    EXPECT_EQ(Player().coin, coins);
    servers->transport.SpoilNext("ShopUnlockBox", Spoil::Garble);
    SignInAnew();
    Frames(5);
    SignInAnew();
    const std::int64_t left = Player().coin;
    EXPECT_NE(left, coins) << "it was paid";
    ExpectReward();
    EXPECT_EQ(Player().coin, left) << "once";
}

TEST_F(UnseenTest, AChestWhoseAnswerIsOnItsWayIsSeenAfterANewSignIn) {
    CloseWhatCovers();
    const std::int64_t coins = Player().coin;
    servers->transport.SpoilNext("ShopUnlockBox", Spoil::Delay, 5);
    NetworkManager::GetShopBox(kSmallChest, EGetShopBoxMethod::GetOne, {});
    Frames(5);
    servers->transport.SpoilNext("ShopUnlockBox", Spoil::Delay, 5); // when it is asked for again
    SignInAnew();
    Frames(5);
    SignInAnew();
    EXPECT_NE(Player().coin, coins) << "it was paid";
    ExpectReward();
}

TEST_F(UnseenTest, AGiftIsSeenOnceTheGameStartsAgainAfterItWasKilled) {
    CloseWhatCovers();
    Player().GetRewardItem(Coins({31}));
    UIManager::Instance().ShowBoxReward({{101, Coins({31})}});
    Frames(50);
    GameFramework::ReloadGame();
    Until([] { return !GameFramework::IsLoginSuccess; });
    ClearQueue();
    LookFor({"x31"});
    EXPECT_THAT(seen, testing::Contains("x31"));
    CloseWhatCovers();
    seen.clear();
    SignInAnew();
    Look(200);
    EXPECT_THAT(seen, testing::Not(testing::Contains("x31"))) << "once";
}

TEST_F(UnseenTest, AGiftWaitsUntilItsPlayerIsBack) {
    CloseWhatCovers();
    Player().GetRewardItem(Coins({31})); // as the game is killed
    Player().userId = "another";
    Frames(50);
    Player().GetRewardItem(Coins({32}));
    Frames(50);
    SignInAnew();
    LookFor({"x31"});
    EXPECT_THAT(seen, testing::Contains("x31"));
    EXPECT_THAT(seen, testing::Not(testing::Contains("x32")));
}
