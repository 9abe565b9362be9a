// How online matches end before all is thrown, and what players read then.
#include "tests/game/play/MatchPlayTest.h"

#include "engine/platform/Program.h"
#include "game/net/GameRequestManager.h"

using namespace engine;

namespace game {

// ---- by the server

TEST_F(MatchPlayTest, AnEndMayComeAtAnyMomentAndTwice) {
    for (int moment : {0, 60, 130, 200, 400, 600, 900}) {
        SCOPED_TRACE(moment);
        BeginAnew();
        StartMatch(moment % 100 == 0, 2);
        PlayFor(moment);
        MatchEndResponseData end = ScriptedMatch::EndBy(EMatchEndReason::OpponentLeave);
        end.isShort = moment == 0;
        end.scores = {33, 4};
        server.transport.SpoilNext("MatchEnd", Spoil::Double);
        server.Push(EMessageType::MatchEnd, end);
        PlayUntil([&] { return IsOver(); });
        EXPECT_EQ(Tip(), end.isShort ? "" : "Your opponent has left the match.");
        EXPECT_EQ(TextOf("matchScore"), "33 : -") << "as the server has counted";
        EXPECT_EQ(Play().end.matchEndType, EMatchEndType::RemoteLeave);
        PlayFor(100);
        EXPECT_TRUE(IsOver());
        EXPECT_FALSE(Module<GameRequestManager>::Instance()->connectionAlive());
        Leave();
    }
}

TEST_F(MatchPlayTest, AnEndMayComeBeforeTheFirstTurn) {
    int frames = 0; // until then
    PrepareMatch(true);
    for (; Play().currentThrow == 0; frames++) Frames(1);
    Leave();
    for (int before = 1; before < frames; before += before < 40 ? 4 : 20) {
        SCOPED_TRACE(before);
        BeginAnew();
        PrepareMatch(true);
        Frames(frames - before);
        server.Push(EMessageType::MatchEnd, ScriptedMatch::EndBy(EMatchEndReason::OpponentLeave));
        Frames(300);
        EXPECT_TRUE(IsOver());
        EXPECT_EQ(Shown(), EWindow::MatchResult);
        EXPECT_TRUE(IsGameState(EGameState::Running));
        Leave();
        UIManager::Instance().BackToMainPage();
        Frames(50);
    }
}

TEST_F(MatchPlayTest, NobodyReadsOfADefeatThatDoesNotCount) {
    StartMatch(true, 2);
    PlayFor(60);
    MatchEndResponseData end;
    end.reason = EMatchEndReason::PlayerDisconnected;
    end.counts = false;
    server.Push(EMessageType::MatchEnd, end);
    Until([] { return Shown() == EWindow::MatchResult; });
    EXPECT_FALSE(Notice().IsActive());
}

TEST_F(MatchPlayTest, WhoTakesTooLongIsWarnedAndReadsWhyTheMatchIsLost) {
    server.isLastChance = true;
    StartMatch(true, 2);
    Until([] { return Notice().IsActive(); });
    EXPECT_EQ(Tip(), "Throw now, or you lose this match!");
    MatchEndResponseData end;
    end.soloRewardInfo = MatchRewardInfo{.winScore = -10};
    end.reason = EMatchEndReason::PlayerDisconnected;
    server.Push(EMessageType::MatchEnd, end);
    Until([] { return Shown() == EWindow::MatchResult && Find("friendTip").IsActive(); });
    EXPECT_EQ(TextOf("friendTipText"), "You were away or took too long, and lost the match.");
    EXPECT_FALSE(Find("losePanel").IsActive()) << "better balls wouldn't have helped";
}

// ---- by the player, who is told the price

TEST_F(MatchPlayTest, WhoLeavesLoses) {
    StartMatch(true);
    Frames(30);
    EXPECT_FALSE(GameFramework::MayQuit()) << "who closes the window is asked";
    Frames(30);
    EXPECT_GT(FindInFront("no").Position().x, FindInFront("ok").Position().x) << "staying lies on the right";
    AnswerWith("no");
    Frames(30);
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    Frames(30);
    EXPECT_EQ(Asked(), "If you leave now, you lose the match and your 300 coins. Leave?")
        << "there are no rating points to lose";
    AnswerWith("ok");
    Until([] { return Shown() == EWindow::MatchResult; });
    EXPECT_EQ(TextOf("matchScore"), "- : 0");
    EXPECT_TRUE(GameFramework::MayQuit()) << "nothing is left to lose";
    Until([] { return !Module<NewMatchPlay>::Instance(); });
    Frames(150);
    EXPECT_FALSE(Find("remoteEmoji").IsActive()) << "the other one hasn't left the match";
}

TEST_F(MatchPlayTest, LeavingCostsNothingOnceAllIsThrown) {
    StartMatch(true, 2);
    PlayUntil([] { return Play().IsDecided(); });
    ASSERT_FALSE(IsOver());
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    Frames(1);
    EXPECT_EQ(server.leaves, 1) << "without a question";
    EXPECT_TRUE(GameFramework::MayQuit());
}

TEST_F(MatchPlayTest, TheQuestionNamesWhatLeavingCostsAtThisMoment) {
    const auto asks = [](std::string_view price) {
        return [price] {
            return Question() && Question()->IsInteractable() && Asked().find(price) != std::string::npos;
        };
    };
    server.opponentAims = true;
    StartMatch(false);
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{true, true});
    Frames(5);
    SignalMgr::Raise<EGameEvent::ShowPausePanel>();
    Until(asks("you lose nothing"));
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{false, false});
    Until(asks("you lose the match and your 300 coins"));
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{false, true});
    Until(asks("you lose nothing"));
    server.GoDown();
    Until(asks("you lose the match and your 300 coins")); // as somebody who is away
    server.transport.isDown = false;
    Until([] { return !Play().link.IsPaused(); });
    server.Push(EMessageType::OpponentAway, OpponentAwayResponseData{false, true});
    Until(asks("you lose nothing"));
    Frames(60);
    AnswerWith("ok");
    Until([] { return Shown() == EWindow::MatchResult; });
    EXPECT_EQ(server.leaves, 1);
}

TEST_F(MatchPlayTest, TheOtherOneHearsAtOnceWhenTheGameIsClosed) {
    StartMatch(true);
    Frames(30);
    EXPECT_FALSE(GameFramework::MayQuit());
    Frames(60);
    AnswerWith("ok");
    Until(&IsProgramQuitting);
    EXPECT_EQ(server.leaves, 1);
}

TEST_F(MatchPlayTest, TheOtherOneAlsoHearsWhenTheGameIsClosedTwice) {
    StartMatch(true);
    Frames(30);
    EXPECT_FALSE(GameFramework::MayQuit());
    Frames(60); // more than a double click takes
    EXPECT_FALSE(GameFramework::MayQuit()) << "the server hears of it first";
    Until(&IsProgramQuitting);
    EXPECT_EQ(server.leaves, 1);
}

TEST_F(MatchPlayTest, AComputerThatIsShutDownSaysSo) {
    StartMatch(true);
    Frames(30);
    EXPECT_FALSE(GameFramework::MayQuit(false)) << "the server hears of it first";
    Until(&IsProgramQuitting);
    EXPECT_TRUE(server.isShutDown) << "a letter explains it";
}

}
