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
        constexpr int kFirstMatches = 3;
        if (Module<UserInfoKeeper>::Instance()->matchCount < kFirstMatches) MarkPocket();
        Tell({.type = EBallMoveType::Move}, true);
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
        TellSlide(wasDragging && !isDragging);
        if (isDragging) TellDrag(!wasDragging);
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

    // When it starts, stops or turns round; in between the opponent's game draws its way.
    void TellSlide(bool gaveUpThrow) {
        constexpr float kSlowest = 0.01f; // a frame
        const float place = Lane().GetBallHorizonNormalizePos(), way = place - lastPlace;
        const int newDirection = std::abs(way) <= kSlowest ? 0 : way > 0 ? 1 : -1;
        if (std::exchange(direction, newDirection) != newDirection || gaveUpThrow)
            Tell({.type = EBallMoveType::Move, .posX = lastPlace});
        lastPlace = place;
    }

    void TellDrag(bool isFirst) {
        const engine::Vec2 ratio = throwParam.stickRatio, way = ratio - lastRatio;
        const float least = Tuning().dragSendThreshold;
        if (!isFirst && std::abs(way.x) <= least && std::abs(way.y) <= least) return;
        lastRatio = ratio;
        Tell({.type = EBallMoveType::Drag, .posX = ratio.x, .posY = ratio.y});
    }

    // One in ten frames is sent; what comes between is lost. The older match sends all of them at the end.
    void Tell(BallMoveData move, bool atOnce = false) {
        constexpr int kFrames = 10;
        const std::int64_t frame = engine::Clock::FrameCount();
        if (!atOnce && !Play().IsOlder() && frame - lastFrame < kFrames) return;
        lastFrame = frame;
        move.ballIndex = ballIndex;
        Play().TellOperation(move);
    }

    int ballIndex = 0; // among those that the player has taken along
    int direction = 0; // of the ball's slide: 1 is to the right
    float lastPlace = 0;
    engine::Vec2 lastRatio;
    bool isDragging = false;
    std::int64_t lastFrame = 0;
};
REGISTER_STATE("GameLogic.State.BattleState", LocalMoveBall)

}
