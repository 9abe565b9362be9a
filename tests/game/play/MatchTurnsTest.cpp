// The time that players of an online match have for each throw.
#include "tests/game/play/MatchPlayTest.h"

#include "game/core/audio/AudioManager.h"
#include "game/simulation/TuningAssets.h"
#include "tests/engine/platform/Hands.h"

using namespace engine;

namespace game {

TEST_F(MatchPlayTest, ABallPickedBeforeTheServerHasBegunTheTurnCounts) {
    server.transport.SpoilNext("RoundEnter", Spoil::Delay, 3);
    StartMatch(true);
    Until([] { return RegularBowlingScene::Instance() && Shown() == EWindow::Battle; });
    Frames(100); // the balls lie there
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    EXPECT_FALSE(Find("changeBall").IsActive());
    Until([] { return Find("changeBall").IsActive(); });
    EXPECT_EQ(Match().curChooseBallIndex, 1) << "and it has rolled in by itself";
}

TEST_F(MatchPlayTest, AThrowInTheLastMomentCounts) {
    StartMatch(true);
    PlayUntil([&] { return finger == 12; });
    Clock::Advance(Tuning().throwMaxTime - Play().TurnTime());
    PlayUntil([&] { return !server.mine.empty(); }, 5);
    EXPECT_EQ(server.mine.begin()->first, ScriptedMatch::Key(0, 1, 1));
}

TEST_F(MatchPlayTest, AThrowCountsByWhenItWasLetGo) {
    const struct {
        float letGo; // after the end of the turn
        float frame; // seconds
    } cases[] = {{-0.3f, 0.02f}, {-0.05f, 0.02f}, {0.05f, 0.02f}, {0.3f, 0.02f},
                 {-0.5f, 1},     {-0.05f, 1.5f},  {0.05f, 1.5f},  {0.5f, 1.9f}};
    for (const auto& [letGo, frame] : cases) {
        SCOPED_TRACE(Concat("let go ", letGo, " s after the end, in frames of ", frame, " s"));
        BeginAnew();
        BeginToAimIn(1);
        const double letGoAt = Tuning().throwMaxTime - Play().TurnTime() + letGo;
        Hands hands;
        hands.Press(0.05, {270, 300});
        hands.Draw(0.05, 0.2, {270, 300}, {270, 60});
        hands.Release(letGoAt, {270, 60});
        Clock::Advance(frame); // which has passed when it is told
        hands.Play(frame, letGoAt);
        PlayUntil([&] { return !server.mine.empty(); }, 10);
        EXPECT_EQ(server.mine.begin()->second != 0, letGo < 0);
        EXPECT_LE(server.releasedAt, Tuning().throwMaxTime);
        Leave();
    }
}

TEST_F(MatchPlayTest, ATurnGoesOnWhereTheServerHasSleptToo) {
    for (const bool sleptToo : {true, false}) {
        BeginAnew();
        BeginToAimIn(10);
        if (sleptToo) server.turnTime = Play().TurnTime();
        Clock::Advance(3600);
        RunFrames(3600, false);
        PlayUntil([&] { return !server.mine.empty(); }, 10);
        EXPECT_EQ(server.mine.begin()->second != 0, sleptToo);
        server.turnTime.reset();
        Leave();
    }
}

TEST_F(MatchPlayTest, WhoeverHasToThrowSeesAndHearsThatTimeRunsOut) {
    const float longest = Tuning().throwMaxTime;
    server.releaseTime = longest - 1; // the opponent's hurry is none of the player's
    StartMatch(true, 2);
    const Object& alert = Find("alert");
    SoundHandle ticking;
    const auto untilItTicks = [&] {
        plays = false;
        PlayUntil([&] { return alert.IsActive(); });
        EXPECT_NEAR(Play().TurnTime(), longest - 5, 0.1);
        ticking = AudioManager::Instance().Sounds().back().get();
        PlayFor(100);
        EXPECT_TRUE(alert.IsActive() && ticking);
        plays = true;
    };
    untilItTicks();
    PlayUntil([&] { return finger == 14; });
    EXPECT_FALSE(alert.IsActive() || ticking) << "the ball is thrown";
    PlayUntil([&] { return !Play().IsLocalTurn() && Play().TurnTime() > longest - 2; });
    EXPECT_FALSE(alert.IsActive());
    PlayUntil([&] { return Play().IsLocalTurn(); });
    untilItTicks();
    Until([&] { return Play().TurnTime() > longest; });
    EXPECT_FALSE(alert.IsActive() || ticking) << "it is too late";
    PlayUntil([&] { return Play().currentThrow == 2; });
    untilItTicks();
    MatchEndResponseData end;
    end.reason = EMatchEndReason::OpponentLeave;
    server.Push(EMessageType::MatchEnd, end);
    Frames(2);
    EXPECT_FALSE(alert.IsActive() || ticking) << "nobody has to throw any more";
}

}
