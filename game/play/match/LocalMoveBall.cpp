#include "engine/base/Clock.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/throwing/LocalPrepareThrowState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

// The player aims and lets go, and the opponent sees how.
class LocalMoveBall final : public MatchState<LocalPrepareThrowState> {
protected:
    void OnEnter() override {
        constexpr int kFirstMatches = 10; // in which players are helped to aim
        MatchState::OnEnter();
        ballIndex = Match().GetCurrentBallIndexList().at(Match().curChooseBallIndex);
        Lane().Balls().BallTrailTrigger(false);
        if (Player().matchCount < kFirstMatches) MarkPocket();
        Tell({.type = EBallMoveType::Move});
        if (Play().IsOlderMatch()) SignalMgr::Raise<EGameEvent::TriggerChatBtn>(false); // until the release
    }

    void OnUpdate() override {
        if (HasLeft()) return; // the player has let go in the last moment, and isn't late
        MatchState::OnUpdate();
        Play().UpdateCountdown();
        if (Play().TurnTime() > Tuning().throwMaxTime) {
            Play().throwParam = throwParam;
            Play().ThrowRequest(true, ballIndex);
            return Timeout();
        }
        const bool wasDragging = isDragging;
        isDragging = IsStickShown();
        if (wasDragging != isDragging && !Play().IsOlderMatch())
            SignalMgr::Raise<EGameEvent::TriggerChatBtn>(!isDragging);
        TellAim();
    }

    void OnExit() override {
        MatchState::OnExit();
        SignalMgr::Raise<EGameEvent::TriggerChatBtn>(true);
    }

    void OnValidRelease() override {
        RoundPlaybackData::Throw& thrown = Play().Thrown();
        thrown.releaseTime = Play().TurnTime();
        thrown.throwPos = Lane().bowlingBall().Owner().Position();
        thrown.throwParam = throwParam;
        Play().throwParam = throwParam;
        Play().ThrowRequest(false, ballIndex);
        GoTo(EBattleState::LocalPullback);
        DisableInput(); // already now, since this state goes on while the match is held up
    }

    void OnResetBowlingBall() override {
        if (HasLeft()) return;
        LocalPrepareThrowState::OnResetBowlingBall();
        GoTo(EBattleState::LocalChooseBall);
        Play().TellOperation({.type = EBallMoveType::Switch});
    }

private:
    static bool IsStickShown() {
        const BowlingOperationUI* gesture = BowlingOperationUI::Current();
        return gesture && gesture->showing();
    }

    // Tells the opponent what changes, a few times a second. Their game fills in the way between two places.
    // So that a slide begins where the ball lay, it hears that of the frame before.
    void TellAim() {
        constexpr double kSecondsBetween = 1 / 6.;
        constexpr float kLeastSlide = 0.01f; // metres
        const float before = lastPlace;
        lastPlace = Lane().GetBallHorizonNormalizePos();
        if (engine::Clock::RealTime() < toldAt + kSecondsBetween) return;
        const bool hasSlid = std::abs(lastPlace - toldPlace) > kLeastSlide;
        const bool hasGivenUp = told.type == EBallMoveType::Drag && !isDragging;
        if (hasSlid || hasGivenUp) {
            toldPlace = before;
            Tell({.type = EBallMoveType::Move, .posX = before});
        } else if (isDragging && HasDrawnOn()) {
            const engine::Vec2 ratio = throwParam.stickRatio;
            Tell({.type = EBallMoveType::Drag, .posX = ratio.x, .posY = ratio.y});
        }
    }

    bool HasDrawnOn() const {
        const float least = Tuning().dragSendThreshold;
        const engine::Vec2 way = throwParam.stickRatio - engine::Vec2{told.posX, told.posY};
        return told.type != EBallMoveType::Drag || std::abs(way.x) > least || std::abs(way.y) > least;
    }

    void Tell(BallMoveData move) {
        toldAt = engine::Clock::RealTime();
        move.ballIndex = ballIndex;
        told = move;
        Play().TellOperation(move);
    }

    int ballIndex = 0;                  // among those that the player has taken along
    float lastPlace = 0, toldPlace = 0; // of the ball across the lane: in the last frame, and as it was told
    BallMoveData told;                  // last
    double toldAt = 0;                  // on the real-time clock
    bool isDragging = false;            // the stick is drawn
};
REGISTER_STATE("GameLogic.State.BattleState", LocalMoveBall)

}
