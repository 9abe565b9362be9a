// What players have got is seen, whatever comes over it.
#include "game/ui/framework/Unseen.h"
#include "common/tables/GlobalConfigData.h"
#include "game/api/ShopRoutes.h"
#include "game/data/Sync.h"
#include "game/data/managers/FragmentManager.h"
#include "game/ui/openings/EquipWindowData.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "game/ui/openings/ShopWindowData.h"
#include "server/rules/Belongings.h"
#include "tests/game/play/PlayTest.h"

#include <set>

using namespace engine;
using namespace game;

class UnseenTest : public PlayTest {
protected:
    UnseenTest() { CloseWhatCovers(); }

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
    // Sees all these texts, behind whatever comes before them.
    void ExpectToSee(const std::set<std::string>& all) {
        constexpr int kMostTaps = 40;
        for (int taps = 0; taps < kMostTaps && !std::ranges::includes(seen, all); taps++) {
            Look(75);
            if (UIManager::Instance().InFront() != EFront::Page) GoBack();
        }
        EXPECT_THAT(seen, testing::IsSupersetOf(all));
    }
    static Object& ShowPopup(EWindow id, std::any data) {
        WindowBase* popup = UIManager::Instance().ShowPopupWindow(id, ShowOption::Data(std::move(data)));
        if (!popup) throw Fault("it doesn't open");
        return popup->Owner();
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

    static constexpr int kSmallChest = 15, kChest = 101;
    std::set<std::string> seen; // texts
};

TEST_F(UnseenTest, GiftsAndChestsAreSeenAfterAPlayOrANewSignIn) {
    UIManager& ui = UIManager::Instance();
    const std::pair<const char*, void (*)()> interruptions[] = {
        {"play", PlayLevel}, {"sign-in", SignInAnew}, {"two sign-ins", SignInTwice}};
    for (const auto& [name, interrupt] : interruptions) {
        SCOPED_TRACE(name);
        ui.ShowBoxReward({{kChest, Coins({21})}, {kChest, Coins({22, 23})}});
        ui.ShowReward(Coins({11, 12, 13, 14, 15}), {});
        seen.clear();
        Look(50);
        interrupt();
        ExpectToSee({"x11", "x12", "x13", "x14", "x15", "x21", "x22", "x23"});
        CloseWhatCovers();
    }
}

TEST_F(UnseenTest, GiftsThatCameTogetherAreSeenAfterAPlay) {
    UIManager::Instance().ShowRewards(Coins({51, 52}));
    PlayLevel();
    ExpectToSee({"x51", "x52"});
}

TEST_F(UnseenTest, AChestThatComesOnALaneIsSeenAfterANewSignIn) {
    StartLevel();
    const OpenBoxWindowData chest{.rewardList = Coins({41}), .boxId = kChest};
    UIManager::Instance().ShowPopupWindow(EWindow::OpenBox, ShowOption::Data(chest)); // waits
    SignInAnew();
    ExpectToSee({"x41"});
}

TEST_F(UnseenTest, AGiftIsSeenAlthoughAPlayBeganBeforeItsAnswer) {
    const Object& question = ShowPopup(EWindow::Quest, QuestWindowData{.questId = 11});
    servers->transport.SpoilNext("AnswerQuest", Spoil::Delay, 1);
    Press(PartOf(question, "yes"));
    PlayLevel();
    const std::string paid = Concat('x', Module<GameDataHub>::Instance()->GlobalConfig()->questCashReward);
    Until([&] {
        Look(5);
        return seen.contains(paid);
    });
}

TEST_F(UnseenTest, TheLastSeasonIsSeenAlthoughAPlayBegan) {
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
    const Object& chest = ShowPopup(EWindow::OpenBox, OpenBoxWindowData{Coins({1}), kSmallChest});
    Frames(50);
    const auto isAllSeen = [&] { return PartOf(chest, "again").IsActive(); };
    for (int i = 0; i < 100 && !isAllSeen(); i++) {
        GoBack();
        Frames(50);
    }
    ASSERT_TRUE(isAllSeen());
    servers->transport.SpoilNext("ShopUnlockBox", Spoil::Delay, 1);
    Press(NeedInside<Button>(PartOf(chest, "one"), true).Owner());
    PlayLevel();
    Until([] { return UIManager::Instance().GetPopupWindow(EWindow::OpenBox); });
}

TEST_F(UnseenTest, ABallOfShardsIsSeenAlthoughAPlayBeganBeforeItsAnswer) {
    constexpr int kShards = 201, kEnough = 20; // for any ball of the lowest class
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
    Player().GetRewardItem(Coins({31}));
    UIManager::Instance().ShowBoxReward({{kChest, Coins({31})}});
    Frames(50);
    GameFramework::ReloadGame();
    Until([] { return !GameFramework::IsLoginSuccess; });
    ClearQueue();
    ExpectToSee({"x31"});
    CloseWhatCovers();
    seen.clear();
    SignInAnew();
    Look(200);
    EXPECT_THAT(seen, testing::Not(testing::Contains("x31"))) << "once";
}

TEST_F(UnseenTest, AGiftWaitsUntilItsPlayerIsBack) {
    Player().GetRewardItem(Coins({31})); // as the game is killed
    Player().userId = "another";
    Frames(50);
    Player().GetRewardItem(Coins({32}));
    Frames(50);
    SignInAnew();
    ExpectToSee({"x31"});
    EXPECT_THAT(seen, testing::Not(testing::Contains("x32")));
}
