#include "common/records/DailyChallengeRecords.h"
#include "common/records/FunPlayRecords.h"
#include "common/tables/MatchTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/TokenManager.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace game;

namespace {

class MatchModeTest : public GameWindowTest {
protected:
    MatchModeTest() { ReplyTo("UserFinishTutorial", EErrorCode::None); }
    ~MatchModeTest() override { GuideManager::Reset(); }

    // The lobby's cards from the left, one for each way to play.
    enum Card { Ladder, Levels, Cup, Challenge, FunModes };
    int ShownCard() { return Find("modes").Need<Carousel>().Current(); }
    Object& CardIn(const char* carousel, int place) { // from the left
        return *Find(carousel).Need<ScrollView>().Content()->Owner().Children().at(std::size_t(place));
    }
    Object& ModeCard(int card) { return CardIn("modes", card); }
    void TapPlay() { Tap(NeedDeep(ModeCard(ShownCard()), "play")); }

    void ComeBack() { // to the lobby, which looks again at what has changed
        Open(EWindow::ChooseLevel);
        Back();
    }
    void BeNewPlayer() {
        user.unlcokedInfo.clear();
        UserFeatureManager::Instance().ResetOnLogin();
        user.matchCount = 0;
    }
    static void MarkKnown(std::initializer_list<Features> features) { // so that no guide explains them
        for (Features known : features) UserFeatureManager::Instance().MarkFeature(known, true);
    }
    UserInfoKeeper& user = Player();
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
};

// In the league, the ladder's play button leads to the halls.
class HallsTest : public MatchModeTest {
protected:
    HallsTest() {
        user.coin = 400;
        user.eloScore = 880;
        user.eloSceneList = {{0, 9999, true}, {1, 420, true}};
        Open(EWindow::MainPage);
        TapPlay();
        Run(1);
    }
    Carousel& Halls() { return Find("maps").Need<Carousel>(); }
    Object& Hall(int place) { return CardIn("maps", place); }
    void PlayIn(int hall) { TapAndWait(NeedDeep(Hall(hall), "play")); }
};

}

TEST_F(MatchModeTest, ArrowsGoRoundAllCards) {
    Open(EWindow::MainPage);
    std::vector<EModeType> chosen;
    auto listener = SignalMgr::Subscribe<EGameEvent::ChooseMainMode>(
        std::function<void(EModeType)>([&](EModeType mode) { chosen.push_back(mode); }));
    for (int expected : {Levels, Cup, Challenge, FunModes, Ladder}) {
        TapAndWait("right");
        EXPECT_EQ(ShownCard(), expected);
    }
    TapAndWait("left");
    EXPECT_EQ(ShownCard(), FunModes);
    using enum EModeType;
    EXPECT_EQ(chosen, (std::vector{None, Tournament, Activity, FunPlay, Solo, FunPlay}));
    TapPlay();
    EXPECT_EQ(Shown(), EWindow::FunPlayChooseMode);
}

TEST_F(MatchModeTest, EachCardLeadsToItsPlay) {
    user.tag = 0; // outside the league nobody picks a hall
    Open(EWindow::MainPage);
    TapPlay();
    EXPECT_EQ(Shown(), EWindow::MatchSearch);
    EXPECT_EQ(match.matchType, EMatchType::Solo);
    EXPECT_FALSE(match.isSingleLevel());

    ui->BackToMainPage();
    Run(2);
    TapAndWait("right");
    TapPlay();
    EXPECT_EQ(Shown(), EWindow::ChooseLevel);
}

TEST_F(MatchModeTest, WithoutLeaguesTheRatingChoosesTheLane) {
    user.tag = 0;
    user.eloScore = 1100;
    Open(EWindow::MainPage);
    ASSERT_TRUE(IsSeen("classic"));
    const auto& lane = RowOf<SceneConfigData>(user.LadderSceneId());
    EXPECT_GT(lane.pinShape.size(), 1u);
    EXPECT_EQ(Find("shapes").Children().size(), lane.pinShape.size());
    EXPECT_FALSE(GameResManager::GetMiniMapAsset(lane).missing);
    EXPECT_GT(Find("miniMap").Need<Image>().Preferred(0), 0) << "it has a picture";
    EXPECT_EQ(TextOf("fee"), GameUtil::FormatCurrency(lane.enterFee));
}

TEST_F(MatchModeTest, OpenFunModesShineNowAndThen) {
    using enum FunPlayType;
    Module<FunPlayDataKeeper>::Instance()->SetFunPlayInfos(
        {.funPlayInfos = {{drunkBowling, true, 5000, 2}, {dominoBowling, false, 5000, 2}}});
    Open(EWindow::FunPlayChooseMode);
    float open = 0, closed = 0;
    for (int frame = 0; frame < 100; frame++) {
        open = std::max(open, Find("drunk/title").Need<Image>().shine);
        closed = std::max(closed, Find("domino/title").Need<Image>().shine);
        Run(0);
    }
    EXPECT_GT(open, 0.5f);
    EXPECT_EQ(closed, 0);
}

TEST_F(MatchModeTest, ADayMayBeginWhileThePlayerIsElsewhere) {
    BowlingChallengeManager& challenge = *Module<BowlingChallengeManager>::Instance();
    ChallengeInfo day{.endTime = 3, .freeCount = 0, .isOpen = true, .cfgInfo = challenge.CurrentUseConfig()};
    challenge.StoreInfo(day);
    Open(EWindow::MainPage);
    Open(EWindow::ChooseLevel);
    Run(3);
    day.endTime = 24 * 3600;
    day.freeCount = 3;
    ReplyTo("DailyChallengeInfo", day);
    Back(2);
    EXPECT_EQ(TextOf(ModeCard(Challenge), "name"), LocalizeKey::Format("challenge_remain", 3));
}

TEST_F(MatchModeTest, OtherFunModesOpenWhileOneStaysOpen) {
    using enum FunPlayType;
    constexpr std::int64_t kDay = 24 * 3600;
    Module<FunPlayDataKeeper>::Instance()->SetFunPlayInfos({.funPlayInfos = {{drunkBowling, true, kDay + 3},
                                                                             {dominoBowling, true, 3},
                                                                             {strikeMaster, false, 3}}});
    Open(EWindow::MainPage);
    EXPECT_EQ(TextOf(ModeCard(FunModes), "remaining"), "3s");
    Open(EWindow::ChooseLevel);
    Run(3);
    ReplyTo("FunPlayInfo", FunPlayInfoResponse{{{drunkBowling, true, kDay, 2},
                                                {dominoBowling, false, kDay},
                                                {strikeMaster, true, 2 * kDay, 2}}});
    Back(2);
    EXPECT_EQ(TextOf(ModeCard(FunModes), "name"), LocalizeKey::Format("challenge_remain", 4));
}

TEST_F(MatchModeTest, TheCupIsShownAfterFourLadderMatches) {
    BeNewPlayer();
    user.questStatus = -1; // nothing asks for their opinion
    const auto cardAfter = [&](int ladderMatches, int cupMatches) {
        Preferences::MainLadderCount = ladderMatches;
        Preferences::TournamentCount = cupMatches;
        ComeBack();
        Run(2);
        return ShownCard();
    };
    Open(EWindow::MainPage);
    EXPECT_EQ(cardAfter(4, 0), Ladder) << "the cup is locked";

    user.matchCount = user.loginDay = 50;
    user.maxEloScore = 2000;
    MarkKnown(
        {Features::Friends, Features::Club, Features::Token, Features::Subscription, Features::SpinRoulette});
    EXPECT_EQ(cardAfter(0, 0), Cup) << "it has opened just now";
    EXPECT_EQ(cardAfter(3, 0), Ladder);
    EXPECT_EQ(cardAfter(4, 0), Cup);
    EXPECT_EQ(cardAfter(4, 1), Ladder) << "the player has played a cup";
    EXPECT_EQ(cardAfter(5, 0), Ladder) << "the player has seen the cup, and gone on with the ladder";
}

TEST_F(MatchModeTest, WhatThePlayerHasReachedOpensOneAtATime) {
    TestStore::Use();
    BeNewPlayer();
    user.loginDay = 1;
    Open(EWindow::MainPage);
    for (const char* entry : {"token", "petty", "wheel"}) EXPECT_FALSE(IsSeen(entry)) << entry;
    user.matchCount = 5;
    user.questStatus = -1;
    MarkKnown({Features::Friends, Features::Club});
    for (const char* entry : {"token", "petty", "wheel"}) {
        EXPECT_FALSE(IsSeen(entry)) << entry;
        ComeBack();
        Run(2);
        EXPECT_TRUE(IsSeen(entry)) << entry;
    }
    TestStore::End();
    ComeBack();
    EXPECT_FALSE(IsSeen("petty")) << "nobody can subscribe";
}

TEST_F(MatchModeTest, AnArrowPointsAtTheSeasonPass) {
    user.guideToken = true;
    Open(EWindow::MainPage);
    EXPECT_TRUE(IsSeen("seasonArrow"));
    ReplyTo("TokenRefresh", TokenRefreshResponse{.tokenInfo = TokenInfo{}});
    TapAndWait("token");
    EXPECT_EQ(Front(), EWindow::TokenWnd);
    Back(2);
    EXPECT_FALSE(IsSeen("seasonArrow"));
    EXPECT_FALSE(user.guideToken);

    TokenManager& pass = *Module<TokenManager>::Instance();
    pass.Info.tokenVitality = 0;
    pass.Info.tokenVitality = pass.PointsOfCurrentLevel();
    pass.IsFirstResponse = true;
    SignalMgr::Raise<EGameEvent::TokenRefresh>();
    EXPECT_TRUE(IsSeen("seasonArrow")) << "the first level's reward waits";
    pass.TokenAwards = {{int(TokenAwardType::Free), 1}};
    SignalMgr::Raise<EGameEvent::TokenRefresh>();
    EXPECT_FALSE(IsSeen("seasonArrow")) << "nobody paid for the other one";
}

TEST_F(MatchModeTest, TheCupsPrizesAppearWhenTheyAreKnown) {
    auto& cup = Module<TournamentDataKeeper>::Instance()->tournamentInfo;
    cup.reset();
    Open(EWindow::MainPage);
    const Object& prizes = NeedDeep(ModeCard(Cup), "prizes");
    EXPECT_FALSE(prizes.IsActiveSelf());
    cup = TournamentInfo{.id = 1};
    Run(1.5);
    EXPECT_TRUE(prizes.IsActiveSelf());
}

TEST_F(MatchModeTest, AnIconThatOpensComesToRest) {
    Open(EWindow::MainPage);
    SignalMgr::Raise<EGameEvent::UnlockBowlingRace>();
    const Object& icon = NeedChild(Find("race"), "icon");
    Run(0.1);
    EXPECT_LT(icon.LocalScale().x, 0.9f);
    Run(1);
    for (int i = 0; i < 20; i++) {
        EXPECT_NEAR(icon.LocalScale().x, 1, 0.1f);
        Run(0.1);
    }
}

TEST_F(HallsTest, ShowHowFarThePlayerIs) {
    ASSERT_EQ(Shown(), EWindow::MapChooseWnd);
    EXPECT_EQ(Halls().Current(), 1) << "the last one that is open";
    EXPECT_EQ(TextOf(Hall(0), "progress"), "600/600");
    EXPECT_EQ(TextOf(Hall(1), "progress"), "420/1000");
    EXPECT_EQ(TextOf(Hall(2), "progress"), "0/1400") << "the server hasn't told of it";
    EXPECT_FALSE(NeedDeep(Hall(2), "play").IsActive());
    EXPECT_EQ(TextOf(Hall(2), "missing"), "120 more rating points to unlock");
    EXPECT_EQ(NeedDeep(Hall(0), "balls").AllInChildren<EquipItemView>().size(), 4u) << "of six";
}

TEST_F(HallsTest, ThePlayerPicksOne) {
    Halls().ChangeTo(0, false);
    Run(1);
    PlayIn(0);
    ASSERT_EQ(Shown(), EWindow::MatchSearch);
    EXPECT_EQ(match.sceneId, 0);
    ui->CloseTop();
    Run(1);
    EXPECT_EQ(Halls().Current(), 1) << "the last one that is open, again";
    PlayIn(1);
    EXPECT_EQ(match.sceneId, 1);
}

TEST_F(HallsTest, NobodyPlaysWithoutTheFee) {
    user.coin = 299; // it costs 300
    PlayIn(1);
    EXPECT_EQ(Shown(), EWindow::MapChooseWnd);
    EXPECT_TRUE(IsOpen(EWindow::CommonPopup));
}

TEST_F(MatchModeTest, TheGuideLeadsToTheFirstMatch) {
    Module<BonusWheelDataKeeper>::Instance()->bonusInfo.reset(); // no ball to show first
    user.eloSceneList = {{0, 0, true}};
    GuideManager::StartGuidePVP();
    GuideManager::guideTutorialStage = GuideManager::GUIDE_TUTORIAL_CLICK_BALL;
    Open(EWindow::MainPage);
    Run(1);
    EXPECT_TRUE(GuideManager::guidingPVP());
    TapAndWait("right");
    EXPECT_EQ(ShownCard(), Ladder) << "only the play button reacts";
    TapPlay();
    Run(1);
    ASSERT_EQ(Shown(), EWindow::MapChooseWnd);
    Back();
    EXPECT_EQ(Shown(), EWindow::MapChooseWnd);
    Tap("play");
    EXPECT_EQ(Shown(), EWindow::MatchSearch);
}

TEST_F(MatchModeTest, BattleSettingsLeadToTheWayOut) {
    int asked = 0;
    auto listener = SignalMgr::Subscribe<EGameEvent::ShowPausePanel>(std::function<void()>([&] { asked++; }));
    Open(EWindow::BattleSetting);
    Tap("sound/switch");
    EXPECT_EQ(Preferences::soundVolume, 0);
    EXPECT_EQ(Preferences::musicVolume, 1);
    TapAndWait("close");
    EXPECT_EQ(asked, 0);
    Open(EWindow::BattleSetting);
    TapAndWait("exit");
    EXPECT_EQ(asked, 1);
    EXPECT_FALSE(IsOpen(EWindow::BattleSetting));
}
