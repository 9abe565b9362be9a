#include "common/records/ChallengeRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/MatchRecords.h"
#include "common/records/RewardRecords.h"
#include "common/records/ShopRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Painter.h"
#include "engine/platform/Program.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/makers/services/TestVideos.h"
#include "game/match/ChallengeStart.h"
#include "game/net/GameRequestManager.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

namespace {

class MatchResultTest : public GameWindowTest {
protected:
    MatchResultTest() {
        ReplyTo("BattleGetOpponentEmojiList", GetOpponentEmojiResponse{});
        player.IsAdCountLimit = true;
        player.MatchAdAwardMaxCount = 4;
        match.matchResult->soloRewardInfo->cardItems = {{int(EquipQuality::C), EItemType::Card, 1}};
    }

    WindowBase& BeginToShow() {
        Open(EWindow::ChooseLevel); // where the player goes from the result
        return *ui->ShowWindow(EWindow::MatchResult, {Windows::KindOf(EWindow::MatchResult).sample()});
    }
    void Show() {
        BeginToShow();
        Run(3);
    }
    // Each card brings these from now on. The server tells how many were opened today: for nothing, for
    // videos.
    void FillCards(int opened = 0, int forVideos = 0) {
        ReplyTo("BattleOpenCard", OpenCardResponse{RewardItem{.num = 1200}, 3000, 0, opened, forVideos});
    }
    void Tell(const GetOpponentEmojiResponse& news) { // as the server does once it is asked next
        ReplyTo("BattleGetOpponentEmojiList", news);
        Run(2.2);
        ReplyTo("BattleGetOpponentEmojiList", GetOpponentEmojiResponse{});
    }
    void OpenCard(const char* card) {
        TapAndWait(card, 3);
        Tap(FindText("Tap to continue")); // the reward
        Run(2);
    }
    int NumberOfNext(std::string_view route) { // which another try of the same request keeps
        for (int frames = 20; frames > 0 && (received.empty() || received.back().route != route); frames--)
            Run(0);
        return lastRequest;
    }

    UserInfoKeeper& player = Player();
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
};

TEST_F(MatchResultTest, OneBlueCardIsFreeAndGoldOnesFollow) {
    TestVideos::Use("missing");
    Show();
    EXPECT_FALSE(IsSeen("again"));
    EXPECT_EQ(TextOf("plate"), "Free cards left today: 6");
    ReplyTo("BattleOpenCard", EErrorCode::OpenCardCntNone);
    TapAndWait("card2/card");
    FindText(LocalizeKey::Get("card_none_left"));
    TapAndWait("ok");
    EXPECT_EQ(player.UsedNormalCardCount, 0) << "a failed opening costs nothing";

    FillCards(1);
    TapAndWait("card2/card", 0.5);
    EXPECT_TRUE(IsSeen("again")) << "nothing free is left to open";
    Run(2.5);
    Tap(FindText("Tap to continue")); // the reward
    Run(2);
    EXPECT_EQ(player.coin, 3000);
    EXPECT_EQ(player.UsedNormalCardCount, 1);
    EXPECT_EQ(TextOf("plate"), "Videos left: 4");

    TapAndWait("card1/card", 0.5);
    EXPECT_EQ(Tip(), "No video is ready. Try again soon.");
    TestVideos::Use();
    FillCards(1, 1);
    OpenCard("card1/card");
    EXPECT_EQ(TextOf("plate"), "Videos left: 3");
    const int asked = TimesAsked("BattleOpenCard");
    player.coin = 0;
    TapAndWait("card4/price", 0.5);
    EXPECT_EQ(Tip(), "Not enough coins.");
    EXPECT_EQ(TimesAsked("BattleOpenCard"), asked);
}

TEST_F(MatchResultTest, WithoutVideosGoldCardsArePaidFor) {
    match.matchType = EMatchType::BigWin; // straight to gold
    FillCards();
    player.coin = 0;
    Show();
    for (const char* part : {"card1/card/video", "plate"}) EXPECT_FALSE(IsSeen(part)) << part;
    EXPECT_EQ(TextOf("card1/price/price/cost"), "40");
    TapAndWait("card1/price", 0.5);
    EXPECT_EQ(Tip(), "Not enough coins.");
    player.coin = 5000;
    TapAndWait("card1/card");
    EXPECT_EQ(TimesAsked("BattleOpenCard"), 0) << "nobody pays by accident";
    EXPECT_EQ(TextOf("hint"), "Tap a price to open a card");
    EXPECT_TRUE(IsSeen("containsText")) << "what the money can bring";
    OpenCard("card1/price");
    EXPECT_EQ(player.UsedNormalCardCount, 0) << "gold ones aren't free";
    EXPECT_TRUE(IsSeen("card1/item"));
    EXPECT_FALSE(IsSeen("card1/price"));
    for (const char* card : {"card2", "card3", "card4"})
        EXPECT_EQ(TextOf((std::string(card) + "/price/price/cost").c_str()), "60") << card;
    OpenCard("card3/price");
    EXPECT_TRUE(IsSeen("card3/item"));
    EXPECT_EQ(TextOf("card2/price/price/cost"), "80");
}

TEST_F(MatchResultTest, ANewLeagueShowsEverywhereAtOnce) {
    const auto drawn = [](const Object& badge) { // which part of the picture with all of them
        Batch batch;
        Painter painter(batch);
        badge.Need<Image>().Draw(painter);
        const BatchVertex* next = batch.Quads(nullptr, 1);
        return std::pair(next[-4].uv.x, next[-4].uv.y);
    };
    match.leagueBeforeMatch--;
    const Object& window = BeginToShow().Owner();
    const Object& badge = NeedDeep(NeedDeep(window, "localPlayer"), "elo");
    std::set<std::pair<float, float>> seen;
    for (int frame = 0; frame < 100; frame++) {
        Run(0.05);
        seen.insert(drawn(badge));
        EXPECT_EQ(drawn(NeedDeep(window, "eloIcon")), drawn(badge)) << frame;
    }
    EXPECT_EQ(seen.size(), 2);
}

TEST_F(MatchResultTest, TellsWhatPinsAndBallsHaveAdded) {
    match.matchResult->soloRewardInfo->coinBonus = 500; // of 4000
    Show();
    EXPECT_EQ(TextOf("coinChip/change"), "+3,500 +500");
}

TEST_F(MatchResultTest, ABetWithoutAMatchComesBackWithoutCards) {
    match.matchType = EMatchType::BigWin;
    match.betCoin = 2000;
    match.matchResult->soloRewardInfo = {.winNum = 2000};
    Show();
    EXPECT_FALSE(IsSeen("cards"));
    EXPECT_EQ(TextOf("friendTipText"), "Nobody has won this match. You got your bet back.");
}

TEST_F(MatchResultTest, NobodyCelebratesWhatDoesNotCount) {
    const struct {
        EMatchType type;
        bool win;
        const char* why;
    } cases[] = {
        {EMatchType::Tournament, true,
         "Your opponent left and lost. It was too early for you to win, but you are still in the cup."},
        {EMatchType::Tournament, false, "Nobody has won this match. You are still in the cup."},
        {EMatchType::FriendChallenge, true, "Your opponent left and lost. It was too early for you to win."},
        {EMatchType::Solo, false, "Nobody has won this match. Your entry fee was refunded."},
        {EMatchType::BigWin, true,
         "Your opponent left and lost. It was too early for you to win, so you got your bet back."},
    };
    for (const auto& [type, win, why] : cases) {
        SCOPED_TRACE(why);
        match.matchType = type;
        match.matchResult = MatchResultResponse{.win = win, .counts = false, .isShort = win};
        Show();
        EXPECT_EQ(TextOf("title"), win ? "Opponent left" : "Not counted");
        EXPECT_EQ(TextOf("friendTipText"), why);
        for (const char* part : {"won", "localPlayer/crown", "remotePlayer/crown", "losePanel", "tourFail"})
            EXPECT_FALSE(IsSeen(part)) << part;
    }
}

// The other one reads that it was too early to win.
TEST_F(MatchResultTest, WhoLeavesEarlyLosesToNobody) {
    match.matchResult =
        MatchResultResponse{.soloRewardInfo = MatchRewardInfo{.winScore = -10}, .isShort = true};
    Show();
    EXPECT_EQ(TextOf("title"), "Not this time");
    EXPECT_FALSE(IsSeen("remotePlayer/crown"));
}

TEST_F(MatchResultTest, AnotherMatchNamesItsFee) {
    match.matchResult->win = false;
    match.sceneId = 2;
    Show();
    EXPECT_EQ(TextOf("again/fee"), "800");
    match.matchType = EMatchType::FriendChallenge;
    Show();
    EXPECT_FALSE(IsSeen("again/fee"));
}

TEST_F(MatchResultTest, ALostBetIsShown) {
    match.matchType = EMatchType::BigWin;
    match.betCoin = 2000;
    match.matchResult->win = false;
    match.matchResult->soloRewardInfo = MatchRewardInfo{};
    Show();
    EXPECT_EQ(TextOf("coinChip/change"), "-2,000");
}

TEST_F(MatchResultTest, TheOpponentsRatingChangesToo) {
    Show();
    Run(1);
    EXPECT_EQ(TextOf(Find("remotePlayer"), "rating"), "1492");
}

TEST_F(MatchResultTest, TheWayOnAppearsOnceAndStays) {
    for (bool win : {true, false}) {
        match.matchResult->win = win;
        BeginToShow();
        for (int i = 0; i < 30; i++) {
            Run(0.2);
            EXPECT_EQ(IsSeen("again"), !win) << i;
        }
        Back(2);
        EXPECT_EQ(Shown() == EWindow::MatchResult, win) << "nobody leaves a card behind";
        ui->CloseTop();
        Run(1);
    }
}

TEST_F(MatchResultTest, NewPlayersAreLedToTheirFirstCard) {
    player.tag = 1; // coins fly to the winner first
    player.guideOpenCard = true;
    FillCards();
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    BeginToShow();
    Run(5);
    Object& bubble = FindText(LocalizeKey::Get("guide_open_card"));
    EXPECT_LT(bubble.Position().y, Find("cards").Position().y) << "above them are the coins won";
    EXPECT_FALSE(IsSeen("hint")) << "which would lie below the guide";
    Back();
    EXPECT_EQ(Front(), EWindow::MatchResult);
    OpenCard("card2/card");
    EXPECT_FALSE(bubble.IsActive());
    EXPECT_TRUE(IsSeen("hint"));
    EXPECT_EQ(TimesAsked("UserFinishTutorial"), 1);
    EXPECT_FALSE(player.guideOpenCard);
    TapAndWait("leave", 2);
    EXPECT_NE(Shown(), EWindow::MatchResult);
}

TEST_F(MatchResultTest, NobodyLeavesAFreeCardBehind) {
    player.FirstFreeOpenCard = true; // of the second row
    FillCards();
    Show();
    OpenCard("card2/card");
    EXPECT_EQ(TextOf("hint"), "Pick one for free");
    EXPECT_FALSE(IsSeen("again"));
    Back(2);
    ASSERT_EQ(Shown(), EWindow::MatchResult);
    OpenCard("card3/card");
    EXPECT_TRUE(IsSeen("again"));
}

TEST_F(MatchResultTest, NobodyIsLedToACardWithAPrice) {
    player.guideOpenCard = true;
    player.UsedNormalCardCount = player.MaxFreeAwardCount;
    player.NormalCardColdTime = Countdown(100);
    Show();
    TapAndWait("leave", 2);
    EXPECT_NE(Shown(), EWindow::MatchResult);
}

TEST_F(MatchResultTest, ACardWhoseAnswerIsLostIsAskedForAgain) {
    Show();
    ReplyTo("BattleOpenCard", EErrorCode::NetworkError);
    Tap("card2/card");
    const int first = NumberOfNext("BattleOpenCard");
    Run(1);
    Tap("ok");
    EXPECT_EQ(NumberOfNext("BattleOpenCard"), first) << "at once";
    Run(1);
    TapAndWait("no");
    ExpectError("error_popup NetworkError");
    EXPECT_EQ(Shown(), EWindow::MatchResult);
    EXPECT_TRUE(IsSeen("again"));
    FillCards();
    Tap("card3/card");
    EXPECT_EQ(NumberOfNext("BattleOpenCard"), first);
    Run(1);
    EXPECT_TRUE(IsSeen("card2/item")) << "the one that may be open already";
}

TEST_F(MatchResultTest, ANewDayForgetsNoCardWhoseAnswerIsLost) {
    player.UsedNormalCardCount = player.MaxFreeAwardCount;
    player.NormalCardColdTime = Countdown(8);
    player.FirstFreeOpenCard = true; // of the gold row
    Show();
    ReplyTo("BattleOpenCard", EErrorCode::NetworkError);
    Tap("card2/card");
    const int first = NumberOfNext("BattleOpenCard");
    Run(1);
    TapAndWait("no");
    ExpectError("error_popup NetworkError");
    Run(8);
    EXPECT_EQ(player.UsedNormalCardCount, 0) << "the day has begun";
    FillCards();
    Tap("card3/card");
    EXPECT_EQ(NumberOfNext("BattleOpenCard"), first);
}

TEST_F(MatchResultTest, SomeAreOfferedCashBeforeTheyGoOn) {
    TestVideos::Use("refused,watched");
    Module<BonusWheelDataKeeper>::Instance()->bonusInfo.reset(); // else the lobby begins with today's gift
    FillCards();
    ReplyTo("UserTriggerLuckyReward", TriggerLuckyRewardResponse{1500});
    ReplyTo("UserGetLuckyReward", GetLuckyRewardResponse{1500});
    Show();
    OpenCard("card2/card");
    const auto cash = player.cash;
    TapAndWait("leave");
    EXPECT_EQ(TextOf("cash"), "x1500");
    TapAndWait("watch");
    EXPECT_EQ(TimesAsked("UserGetLuckyReward"), 0);
    Run(10); // until there is another video
    TapAndWait("watch", 2);
    EXPECT_EQ(player.cash, cash + 1500);
    EXPECT_EQ(Front(), EWindow::LuckyReward) << "until the player has seen it";
    TapAndWait(FindText("Tap to continue"), 3);
    EXPECT_EQ(Front(), EWindow::MainPage);
}

TEST_F(MatchResultTest, FreeCardsComeBackWithTime) {
    player.UsedNormalCardCount = player.MaxFreeAwardCount;
    player.NormalCardColdTime = Countdown(8);
    Show();
    EXPECT_EQ(TextOf("plate"), "Videos left: 4");
    EXPECT_TRUE(IsSeen("again"));
    Run(6);
    EXPECT_EQ(TextOf("plate"), "Free cards left today: 6");
    EXPECT_EQ(player.UsedNormalCardCount, 0);
}

TEST_F(MatchResultTest, ALostCupMatchEndsTheRun) {
    match.matchType = EMatchType::Tournament;
    match.matchResult->win = false;
    Show();
    EXPECT_TRUE(FindText("Your cup run is over.").IsActive());
}

TEST_F(MatchResultTest, StaysAsItWasUnderOtherWindows) {
    match.matchResult->win = false;
    Show();
    EXPECT_EQ(TextOf("title"), "Not this time");
    Open(EWindow::Mail);
    ui->CloseTop();
    Run(2);
    EXPECT_EQ(TextOf("matchScore"), "84 : 71");
}

TEST_F(MatchResultTest, TellsWhatWasLostThoughThePlayerWasQuicker) {
    match.matchResult->win = false;
    BeginToShow();
    Run(1);
    EXPECT_FALSE(IsSeen("getEquip"));
    ui->ShowWindow(EWindow::MapChooseWnd);
    Run(1);
    ui->CloseTop();
    Run(1);
    EXPECT_TRUE(IsSeen("coinChip"));
    EXPECT_TRUE(IsSeen("getEquip"));
}

TEST_F(MatchResultTest, ShowsWhatTheOpponentSaysOneByOne) {
    Show();
    Tell({.emojiIdList = {3, 99, 13}});
    EXPECT_EQ(Find("remoteEmoji/picture").Need<Image>().SpriteName(), "emoji_3");
    Run(3);
    EXPECT_EQ(TextOf("remoteEmoji/phrase"), "Good game!") << "99 says nothing";
    ReplyTo("BattleSendEmoji", EErrorCode::None);
    Tap("again"); // hidden before a card is open
    EXPECT_EQ(Shown(), EWindow::MatchResult);
}

// After a match against a friend, the result offers another one.
class RematchTest : public MatchResultTest {
protected:
    RematchTest() {
        match.matchType = EMatchType::FriendChallenge;
        const EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
        match.opponent->BallList = equipment.useEquipBallList;
        match.opponent->Pin = *equipment.currentPin();
        ReplyTo("FriendList", FriendListResponse{}); // for the lobby
        ReplyTo("ShopInfo", ShopInfoResponse{});
        ReplyTo("Challenge", ChallengeResponse{});
        ReplyTo("BattleLeaveMatch", MatchLeaveResponse{});
        Show();
    }
    ~RematchTest() override { QuitProgram(false); }
};

TEST_F(RematchTest, CanBeDeclined) {
    Tell({.emojiIdList = {3}, .challengeAgain = true});
    Run(4);
    FindText("Another game?"); // again, after the emoji
    TapAndWait("leave", 2);
    EXPECT_EQ(TimesAsked("BattleLeaveMatch"), 1);
    EXPECT_NE(Shown(), EWindow::MatchResult);
}

TEST_F(RematchTest, IsDeclinedByClosingTheGame) {
    EXPECT_FALSE(GameFramework::MayQuit());
    Run(1);
    EXPECT_EQ(TimesAsked("BattleLeaveMatch"), 1);
    EXPECT_TRUE(IsProgramQuitting());
}

TEST_F(RematchTest, TheBackKeyWaitsForNoAnswer) {
    transport.SpoilNext("BattleLeaveMatch", engine::Spoil::Delay, 8);
    TapAndWait("leave");
    EXPECT_EQ(Shown(), EWindow::MatchResult);
    Back(2);
    EXPECT_NE(Shown(), EWindow::MatchResult);
    EXPECT_EQ(TimesAsked("BattleLeaveMatch"), 1);
}

TEST_F(RematchTest, SaysWhyThereIsNone) {
    for (const auto& [code, text] : {std::pair{EErrorCode::ChallengeExpired, "This challenge has expired."},
                                     {EErrorCode::FriendOffline, "Your friend is offline."},
                                     {EErrorCode::FriendBusy, "Your friend is playing right now."}}) {
        ReplyTo("Challenge", code);
        TapAndWait("again");
        EXPECT_EQ(Tip(), text);
        Run(3);
    }
}

TEST_F(RematchTest, EndsWithTheOpponentsLeaving) {
    TapAndWait("again");
    Tell({.leave = true});
    FindText(LocalizeKey::Get("opponent_goes"));
    EXPECT_FALSE(Find("again").Need<Button>().IsInteractable());
    EXPECT_FALSE(IsSeen("friendTip")) << "it speaks of another match";
    const int asked = TimesAsked("BattleGetOpponentEmojiList");
    Run(6);
    FindText(LocalizeKey::Get("opponent_goes")); // for those who look away
    FindText("Another game?");
    EXPECT_EQ(TimesAsked("BattleGetOpponentEmojiList"), asked);
    TapAndWait("leave", 2);
    EXPECT_NE(Shown(), EWindow::MatchResult);
}

TEST_F(RematchTest, OutlastsAnOutage) {
    transport.isDown = true;
    Run(20);
    transport.isDown = false;
    Tell({.challengeAgain = true});
    FindText("Another game?");
    errors.clear(); // the failure was reported
}

TEST_F(RematchTest, ThatCannotStartLeadsToTheLobby) {
    TapAndWait("again");
    Tell({.challengeAgain = true, .matchUuid = "next", .matchConfigId = 1});
    EXPECT_EQ(match.matchUuid, "next");
    EXPECT_TRUE(Module<GameRequestManager>::Instance()->connectionAlive());
    Run(17); // the match server is silent
    EXPECT_EQ(TextOf("content"), "No answer came in time. Please try again.");
    EXPECT_EQ(TimesAsked("BattleLeaveMatch"), 1) << "or the other one would go on waiting";
    EXPECT_NE(Shown(), EWindow::MatchResult);
}

TEST_F(RematchTest, IsNotBegunBesideAnotherMatch) {
    const std::string opponent = match.opponent->Info.userId;
    TapAndWait("again");
    ChallengeStart other;
    Friends().SetChallengeInfo(
        {.matchUuid = "other", .matchConfigId = 1, .playerInfo = PlayerInfo{.userId = "5"}},
        ChallengeType::Friend);
    errors.clear(); // this one brings no equipment
    other.Begin(15, [](bool) {});
    const GetOpponentEmojiResponse agreed{.challengeAgain = true, .matchUuid = "next", .matchConfigId = 1};
    Tell(agreed);
    EXPECT_NE(match.matchUuid, "next");
    other.Stop();
    Tell(agreed);
    EXPECT_EQ(match.matchUuid, "next");
    EXPECT_EQ(match.opponent->Info.userId, opponent);
}

TEST_F(RematchTest, HoldsNobodyWhoWaitsForTheOther) {
    TapAndWait("again");
    Tell({.challengeAgain = true, .matchUuid = "next", .matchConfigId = 1});
    Run(2);
    TapAndWait("leave", 2);
    EXPECT_EQ(TimesAsked("BattleLeaveMatch"), 1);
    EXPECT_THAT(LastSent("BattleLeaveMatch"), testing::HasSubstr("next"));
    EXPECT_NE(Shown(), EWindow::MatchResult);
    Run(17);
    EXPECT_FALSE(IsOpen(EWindow::CommonPopup)) << "nothing is expected any more";
}

}

}
