#include "engine/base/Clock.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/throwing/LocalPrepareThrowState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

// The player aims and throws, and the opponent sees how.
class LocalMoveBall final : public MatchState<LocalPrepareThrowState> {
protected:
    void OnEnter() override {
        MatchState::OnEnter();
        const auto& keeper = *Module<MatchInfoKeeper>::Instance();
        ballIndex = keeper.GetCurrentBallIndexList().at(keeper.curChooseBallIndex);
        Lane().CameraHorizonFollowBall();
        Lane().Balls().BallTrailTrigger(false);
        EnableInput();
        constexpr int kFirstMatches = 10;
        if (Module<UserInfoKeeper>::Instance()->matchCount < kFirstMatches) MarkPocket();
        Tell({.type = EBallMoveType::Move});
        if (Play().IsOlder()) SignalMgr::Raise<EGameEvent::TriggerChatBtn>(false); // until the release
    }

    void OnUpdate() override {
        if (!changeToState.empty()) return; // thrown in the last moment: it isn't late
        MatchState::OnUpdate();
        Play().UpdateCountdown();
        if (Play().TurnTime() > Tuning().throwMaxTime) {
            Play().throwParam = throwParam;
            Play().ThrowRequest(true, ballIndex);
            return Timeout();
        }
        const bool wasDragging = std::exchange(isDragging, IsStickShown());
        if (wasDragging != isDragging && !Play().IsOlder())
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
        thrown.throwParam = Play().throwParam = throwParam;
        Play().ThrowRequest(false, ballIndex);
        GoTo(EBattleState::LocalPullback);
        DisableInput(); // already now: a match that stands still stays in this state
        Lane().CameraFollowBall();
    }

    void OnResetBowlingBall() override {
        if (!changeToState.empty()) return;
        LocalPrepareThrowState::OnResetBowlingBall();
        GoTo(EBattleState::LocalChooseBall);
        Play().TellOperation({.type = EBallMoveType::Switch});
    }

private:
    static bool IsStickShown() {
        const BowlingOperationUI* gesture = BowlingOperationUI::Current();
        return gesture && gesture->showing();
    }

    // Each change that can be seen, a few times a second; in between the opponent's game draws its way. What
    // comes too early for that is told a little later.
    void TellAim() {
        constexpr double kPause = 1 / 6.; // seconds
        constexpr float kLeast = 0.01f;
        const float place = Lane().GetBallHorizonNormalizePos(), before = std::exchange(lastPlace, place);
        if (engine::Clock::RealTime() < toldAt + kPause) return;
        const engine::Vec2 ratio = throwParam.stickRatio, way = ratio - engine::Vec2{told.posX, told.posY};
        const bool wasDrag = told.type == EBallMoveType::Drag;
        if (std::abs(place - toldPlace) > kLeast || (wasDrag && !isDragging)) {
            toldPlace = before; // so that a slide begins where the ball lay
            Tell({.type = EBallMoveType::Move, .posX = before});
        } else if (const float least = Tuning().dragSendThreshold;
                   isDragging && (!wasDrag || std::abs(way.x) > least || std::abs(way.y) > least)) {
            Tell({.type = EBallMoveType::Drag, .posX = ratio.x, .posY = ratio.y});
        }
    }

    void Tell(BallMoveData move) {
        toldAt = engine::Clock::RealTime();
        move.ballIndex = ballIndex;
        Play().TellOperation(told = move);
    }

    int ballIndex = 0; // among those that the player has taken along
    float lastPlace = 0, toldPlace = 0;
    BallMoveData told; // last
    double toldAt = 0;
    bool isDragging = false;
};
REGISTER_STATE("GameLogic.State.BattleState", LocalMoveBall)

}
