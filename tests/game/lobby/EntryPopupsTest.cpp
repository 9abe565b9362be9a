#include "common/records/AccountRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MailRecords.h"
#include "common/records/ReportRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "common/records/ShopRecords.h"
#include "common/records/TournamentRecords.h"
#include "engine/base/Settings.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "game/api/FriendRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace game;

namespace {

class EntryPopupsTest : public GameWindowTest {
protected:
    EntryPopupsTest() {
        ReplyTo("FriendList", FriendListResponse{});
        ReplyTo("ShopInfo", ShopInfoResponse{});
        ReplyTo("Rate", EErrorCode::None);
        ReplyTo("MatchGetTournamentInfo", TournamentInfo{.id = 1});
        GameFramework::IsLoginSuccess = true;
    }
    ~EntryPopupsTest() override {
        GameFramework::IsLoginSuccess = false;
        GuideManager::guidingEquip = false;
        lobbyState.eloChanged = false;
    }
    static void HaveNews() { // which the bulletin tells at the next arrival
        BonusWheelDataKeeper& news = *Module<BonusWheelDataKeeper>::Instance();
        news.gameBulletin = GameBulletin{"News", "Hello", "We"};
        news.bulletinShowed = false;
    }
    std::optional<EWindow> Popup() { // in front; nothing where the page lies open
        return ui->currentPopupWindowCount() ? std::optional(Front()) : std::nullopt;
    }
    void TouchDock() { // the buttons at the lower edge, which lie beside each popup
        const Vec2 dock{float(Screen::Width()) / 2, float(Screen::Height()) / 20};
        Input::Press(0, dock);
        Run(0);
        Input::Release(0, dock);
    }
    void ArriveAgain() { // in the lobby
        Open(EWindow::ChooseLevel);
        TapAndWait("back");
    }
    UserInfoKeeper& user = Player();
};

}

TEST_F(EntryPopupsTest, WhatIsDueFollowsWhenOneCloses) {
    constexpr int kChests = 44, kCoinShower = 1;
    ReplyTo("ShopInfo", EErrorCode::ServerInnerError); // as it was
    HaveNews();
    user.seasonRewardInfo = SeasonRewardInfo{.lastLevel = 2, .level = 2}; // and nothing won
    Windows::FillSample(EWindow::Bonus);
    GiftBagManager& bags = *Module<GiftBagManager>::Instance();
    bags.SetNoviceBagData({{.uuid = "bag", .id = kChests, .timeRemain = 600, .buyCount = 1}});
    bags.wasShown = false;
    Module<ShopDataKeeper>::Instance()->StoreShopPackage({{"package", kCoinShower, 600, 1, true}});
    user.UpdateCurrencies(0, 1000);
    user.questStatus = -1; // nobody asks anything
    Open(EWindow::MainPage);
    for (EWindow due : {EWindow::Bulletin, EWindow::LadderCoinWnd, EWindow::Bonus, EWindow::GiftBag,
                        EWindow::PackagePopup}) {
        EXPECT_EQ(Popup(), due);
        Back();
    }
    EXPECT_EQ(Popup(), std::nullopt);
}

TEST_F(EntryPopupsTest, AFingerThatTapsOnDoesNotAnswerWhatFollows) {
    ReplyTo("AnswerQuest", AnswerQuestResponse{});
    user.matchCount = 3;
    Open(EWindow::MainPage);
    ASSERT_EQ(Popup(), EWindow::Quest);
    Object& close = Find("close"); // where the next one has its own
    for (int i = 0; i < 6; i++) TapAndWait(close, 0.1);
    EXPECT_TRUE(user.IsQuestAnswered(1));
    EXPECT_EQ(TextOf("content"), LocalizeKey::Get("quest_of_game_quest_2"));
    EXPECT_FALSE(user.IsQuestAnswered(2));
    for (int question : {2, 12}) { // and whoever has seen it waits for nothing
        constexpr double kGoes = 0.35, kReaction = 0.5;
        Run(kGoes + kReaction);
        Tap(close);
        EXPECT_TRUE(user.IsQuestAnswered(question));
    }
}

TEST_F(EntryPopupsTest, AFingerThatTapsOnHoldsNothingUp) {
    for (int tenths = 0; tenths < 5; tenths++) {
        SCOPED_TRACE(tenths);
        HaveNews();
        Windows::FillSample(EWindow::Bonus);
        Open(EWindow::MainPage);
        ASSERT_EQ(Popup(), EWindow::Bulletin);
        const Vec2 place = Canvas::Main().ToScreen(Find("ok").Position());
        Run(1);
        Tap("ok");
        Run(0.1f * float(tenths));
        Input::Press(0, place);
        Run(0.3f);
        Input::Release(0, place);
        Run(1);
        EXPECT_EQ(Popup(), EWindow::Bonus);
        ui->ClearAll();
    }
}

TEST_F(EntryPopupsTest, AFingerThatTapsOnPaysForNothingThatFollows) {
    constexpr int kCoinShower = 1;
    ReplyTo("ShopInfo", EErrorCode::ServerInnerError); // as it was
    user.UpdateCurrencies(0, 1000);
    user.questStatus = -1;
    const auto arrive = [&](const char* package) {
        Module<ShopDataKeeper>::Instance()->StoreShopPackage({{package, kCoinShower, 600, 1, true}});
        HaveNews();
        ArriveAgain();
        EXPECT_EQ(Popup(), EWindow::Bulletin);
        Back();
    };
    Open(EWindow::MainPage);
    arrive("first");
    ASSERT_EQ(Popup(), EWindow::PackagePopup);
    Object& price = Find("buy");
    Back();
    arrive("second");
    ASSERT_EQ(Popup(), EWindow::PackagePopup);
    for (int i = 0; i < 10; i++) TapAndWait(price, 0.1);
    EXPECT_EQ(TimesAsked("ShopBuyPackage"), 0);
    EXPECT_EQ(Popup(), EWindow::CommonPopup) << "it asks";
    Back(5);
    ReplyTo("ShopBuyPackage", EErrorCode::ServerInnerError);
    TapAndWait(price);
    EXPECT_EQ(TimesAsked("ShopBuyPackage"), 1) << "once it has been read";
    errors.clear();
}

TEST_F(EntryPopupsTest, NameTheLeagueThatWasKept) {
    user.tag = 1;
    user.SetEloScore(1374);
    user.userEloLevel = 4;
    ui->ShowPopupWindow(EWindow::EloChange);
    Run(1);
    EXPECT_EQ(TextOf("league"), "Neon League");
}

TEST_F(EntryPopupsTest, WaitForTheirPlace) {
    HaveNews();
    user.eloChanged = true;
    user.SetEloScore(1500);
    user.matchCount = 2;
    Open(EWindow::MainPage);
    EXPECT_EQ(Popup(), EWindow::Bulletin);
    Back();
    EXPECT_EQ(Popup(), std::nullopt);

    ArriveAgain();
    EXPECT_EQ(Popup(), EWindow::EloChange);
    Back();
    EXPECT_EQ(Shown(), EWindow::LadderTournament);
    Back();
    EXPECT_EQ(Popup(), EWindow::Rate);
    user.rated = true;
    Back();
    ArriveAgain();
    ASSERT_EQ(Popup(), EWindow::Quest);
    EXPECT_EQ(TextOf("content"), LocalizeKey::Get("quest_of_game_quest_1"));
}

TEST_F(EntryPopupsTest, ATouchBesideLeadsOnAndNothingFollows) {
    HaveNews();
    ReplyTo("SkyFallPackage", SkyFallPackageResponse{"sky", 102});
    user.UpdateCurrencies(0, 80);
    user.matchCount = 100;
    user.questStatus = -1; // nobody asks anything
    Open(EWindow::ChooseLevel);
    Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
    Run(1);
    for (EWindow offer : {EWindow::SkyFallPackage, EWindow::Bulletin}) {
        Open(EWindow::MainPage);
        ASSERT_EQ(Popup(), offer);
        Run(1); // until it can be closed
        TouchDock();
        Run(2);
        EXPECT_EQ(Popup(), std::nullopt);
        EXPECT_EQ(Shown(), EWindow::MainPage);
        Open(EWindow::ChooseLevel);
    }
}

TEST_F(EntryPopupsTest, ATouchBesideHoldsBackOffersOnly) {
    HaveNews();
    Windows::FillSample(EWindow::Bonus);
    user.questStatus = -1;
    Open(EWindow::MainPage);
    ASSERT_EQ(Popup(), EWindow::Bulletin);
    Run(1);
    TouchDock();
    Run(2);
    EXPECT_EQ(Popup(), std::nullopt);
    Open(EWindow::Setting);
    Back();
    EXPECT_EQ(Popup(), std::nullopt) << "the day's gift waits for the next arrival";
    user.seasonRewardInfo = SeasonRewardInfo{.lastLevel = 1, .level = 2};
    Run(2);
    EXPECT_EQ(Popup(), EWindow::LadderCoinWnd);
}

TEST_F(EntryPopupsTest, ASeasonEndsWhileThePlayerIsThere) {
    user.eloSeason = 4;
    user.seasonUpdateRemain = Countdown(1);
    const SeasonRewardInfo info{.rankPos = 2, .level = 1, .rewardList = {{.num = 500}}, .season = 4};
    ReplyTo("MatchGetSeasonInfo", SeasonInfoResponse{5000, 5});
    ReplyTo("SeasonResult", SeasonResultResponse{.eloSeason = 5,
                                                 .userEloLevel = 2,
                                                 .seasonRewardInfo = info,
                                                 .belongings = {.eloScore = 600, .coin = 777}});
    Open(EWindow::MainPage);
    EXPECT_EQ(Popup(), std::nullopt);
    ReplyTo("InboxList", std::vector{Mail{.uuid = "1", .title = "What you left behind"}});
    Run(2);
    EXPECT_TRUE(Module<MailDataKeeper>::Instance()->GetMail("1")) << "a letter names what else was given";
    ASSERT_EQ(Popup(), EWindow::SeasonReward) << "no hand is on its way to anything";
    EXPECT_EQ(TextOf("season"), "Season 4");
    EXPECT_EQ(std::tuple(user.eloScore, user.userEloLevel, user.coin), std::tuple(600, 2, 777));
    Run(2);
    EXPECT_EQ(TimesAsked("SeasonResult"), 1);
}

TEST_F(EntryPopupsTest, ASeasonsResultComesUntilItIsSeen) {
    LoginResponse signIn{.userId = "7", .eloSeason = 4};
    user.ParseData(signIn);
    signIn.eloSeason = 5;
    signIn.seasonRewardInfo = SeasonRewardInfo{.rankPos = 2, .rewardList = {{.num = 500}}, .season = 4};
    user.ParseData(signIn); // and the game was closed while it loaded
    ReplyTo(
        "SeasonResult",
        SeasonResultResponse{.eloSeason = 5, .seasonRewardInfo = std::exchange(signIn.seasonRewardInfo, {})});
    ReplyTo("MatchGetSeasonInfo", SeasonInfoResponse{5000, 5});
    ReplyTo("Heartbeat", HeartbeatResponse{.eloSeason = 5});
    for (const bool isNew : {true, false}) {
        user.ParseData(signIn);
        NetworkManager::Heartbeat({});
        Open(EWindow::MainPage);
        Run(2);
        EXPECT_EQ(Popup() == EWindow::SeasonReward, isNew);
        for (int i = 0; i < 3 && Popup(); i++) Back(2);
        ui->ClearAll();
    }
}

TEST_F(EntryPopupsTest, WaitForGuides) {
    HaveNews();
    GuideManager::guidingEquip = true;
    Open(EWindow::MainPage);
    EXPECT_EQ(Popup(), std::nullopt);
    EXPECT_EQ(TimesAsked("ShopInfo"), 1);
    Back();
    EXPECT_EQ(Popup(), std::nullopt) << "nor may the player leave";
}

TEST_F(EntryPopupsTest, TheDaysGiftNeedsNoVideoWhereThereAreNone) {
    Windows::FillSample(EWindow::Bonus);
    Open(EWindow::MainPage);
    EXPECT_EQ(Popup(), EWindow::Bonus);
}

TEST_F(EntryPopupsTest, AChestFromTheSkyFallsForWhoCanPay) {
    ReplyTo("SkyFallPackage", SkyFallPackageResponse{"sky", 102});
    Open(EWindow::MainPage);
    user.matchCount = 100;
    user.questStatus = -1; // nobody asks anything
    const auto look = [&](int cash) {
        user.UpdateCurrencies(0, cash);
        Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
        Run(1);
        EXPECT_EQ(Popup(), std::nullopt) << "a hand may be on its way to something";
        ArriveAgain();
        return Popup();
    };
    EXPECT_EQ(look(79), std::nullopt);
    EXPECT_EQ(look(80), EWindow::SkyFallPackage);
}

TEST_F(EntryPopupsTest, HaveNoPriceWherePlayWas) {
    const auto heightOf = [](const Object& object) {
        const auto corners = object.rect->WorldCorners();
        return std::pair(corners[0].y, corners[2].y);
    };
    Open(EWindow::MainPage);
    const auto [low, high] = heightOf(Find("play"));
    for (EWindow offer : {EWindow::GiftBag, EWindow::PackagePopup, EWindow::SkyFallPackage}) {
        ClosePopups();
        ui->ShowSample(offer);
        Run(1);
        ASSERT_EQ(Popup(), offer);
        const auto prices = ui->Front()->Owner().AllInChildren<UICostButton>(false);
        EXPECT_FALSE(prices.empty());
        for (const UICostButton* price : prices) {
            const auto [from, to] = heightOf(price->Owner());
            EXPECT_TRUE(to < low || from > high) << NameOf(offer);
        }
    }
}

TEST_F(EntryPopupsTest, DontOpenOnAnotherPage) {
    HaveNews();
    ui->ShowWindow(EWindow::MainPage);
    ui->GotoCoinShop(); // at once
    Run(1);
    EXPECT_EQ(Popup(), std::nullopt);
}

TEST_F(EntryPopupsTest, AFreeChestShowsItselfOnceForEachPlayer) {
    user.guideChest = true;
    int shown = 0;
    auto subscription = SignalMgr::Subscribe<EGameEvent::GuideShopChest>([&] { shown++; });
    Open(EWindow::MainPage);
    EXPECT_EQ(shown, 1);
    EXPECT_TRUE(GuideManager::guidingChest);
    EXPECT_EQ(Settings::GetInt(user.userId + "GuideChest", 0), 1);
    Run(4);
    EXPECT_FALSE(GuideManager::guidingChest);
    ui->ClearAll();
    Open(EWindow::MainPage);
    EXPECT_EQ(shown, 1);
}

TEST_F(EntryPopupsTest, LinksOfTheBulletinLeadThroughTheLobby) {
    Open(EWindow::MainPage);
    for (const char* place : {"coin", "nowhere", "chest"}) {
        SignalMgr::Raise<EGameEvent::OnClickLink>(std::string(place));
        Run(1);
    }
    EXPECT_TRUE(Find("pages").Children()[int(ELobbyPage::Shop)]->IsActive());
    SignalMgr::Raise<EGameEvent::OnClickLink>(std::string("elo:x"));
    EXPECT_EQ(Shown(), EWindow::LadderTournament);
}

TEST_F(EntryPopupsTest, AQuestionIsPaidOnceItIsAnswered) {
    Open(EWindow::MainPage);
    ReplyTo("AnswerQuest", EErrorCode::ServerInnerError);
    Open(EWindow::Quest, ShowOption::Data(QuestWindowData{9}));
    TapAndWait("yes");
    EXPECT_EQ(Popup(), EWindow::CommonPopup) << "offers to try again";
    ExpectError("error_popup ServerInnerError");
    ReplyTo("AnswerQuest", AnswerQuestResponse{});
    TapAndWait("ok");
    EXPECT_EQ(Popup(), std::nullopt);
    EXPECT_EQ(TimesAsked("AnswerQuest"), 2);
}

TEST_F(EntryPopupsTest, BackFromAQuestionIsAnAnswerToo) {
    ReplyTo("AnswerQuest", AnswerQuestResponse{});
    user.matchCount = 2;
    Open(EWindow::MainPage);
    for (int question : {1, 2}) {
        EXPECT_EQ(TextOf("content"), LocalizeKey::Get(Concat("quest_of_game_quest_", question)));
        Back();
        EXPECT_TRUE(user.IsQuestAnswered(question));
    }
    EXPECT_EQ(Popup(), std::nullopt);
}

TEST_F(EntryPopupsTest, ATouchBesideAnswersNoQuestion) {
    ReplyTo("AnswerQuest", AnswerQuestResponse{});
    const std::pair<EWindow, const char*> questions[] = {{EWindow::Quest, "AnswerQuest"},
                                                         {EWindow::Rate, "Rate"}};
    for (const auto& [question, answer] : questions) {
        Open(EWindow::MainPage);
        ui->OpenUnasked([id = question](UIManager& ui) { ui.ShowSample(id); });
        Run(2);
        ASSERT_EQ(Popup(), question);
        TouchDock();
        Run(1);
        EXPECT_EQ(Popup(), question);
        EXPECT_EQ(TimesAsked(answer), 0) << "nobody has read it";
        Back();
        EXPECT_EQ(Popup(), std::nullopt);
        EXPECT_EQ(TimesAsked(answer), 1);
    }
}

TEST_F(EntryPopupsTest, FewStarsLeadToTheMakers) {
    Open(EWindow::Rate);
    Tap(*Find("stars").Children()[3]);
    TapAndWait("confirm", 0.3);
    ASSERT_EQ(TimesAsked("Rate"), 1);
    EXPECT_NE(received.back().json.find("4"), std::string::npos);
    EXPECT_TRUE(user.rated);
    EXPECT_TRUE(IsSeen("yes"));
    TapAndWait("no");
    Open(EWindow::Rate);
    TapAndWait("confirm");
    EXPECT_EQ(Popup(), std::nullopt) << "five stars lead to the store";
}
