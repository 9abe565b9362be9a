#include "game/core/signal/SignalMgr.h"
#include "game/play/ToturialPlay.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/play/throwing/LocalPrepareThrowState.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

// Aiming in the tutorial, for both throws. What the finger does counts only as far as the lesson has come.
// The player has missed if that is no further when the finger has gone and the ball lies still (`tried`).
class PullStraightState : public LocalPrepareThrowState {
protected:
    using Stage = ToturialPlay::EStage;

    void OnEnter() override {
        LocalPrepareThrowState::OnEnter();
        if (Lesson().currentStage() == Stage::stage4) MarkPocket();
        hold = SignalMgr::Subscribe<EGameEvent::EnableHold>(this, &PullStraightState::OnEnableHold);
        lift = SignalMgr::Subscribe<EGameEvent::OnTouchEnd>(Guarded(this, [this] { hasLetGo = true; }));
    }
    void OnUpdate() override {
        const Stage stage = Lesson().currentStage();
        if (stage == Stage::stage6) wanted.reset(); // the ball has been slid onto its spot, and stays there
        LocalPrepareThrowState::OnUpdate();
        if (const auto drag = Lesson().ShownDrag()) LocalPrepareThrowState::OnDrag(*drag);
        if (tried && hasLetGo && IsBallAtRest()) JudgeTry(stage);
    }

    void OnTouchStart() override {
        LocalPrepareThrowState::OnTouchStart();
        Lesson().OnStageClick(); // a touch may be all that a stage waits for
        tried = Lesson().currentStage();
        hasLetGo = false;
    }
    void OnHorizonSlice(float pixels) override {
        if (Lesson().currentStage() == Stage::stage5) LocalPrepareThrowState::OnHorizonSlice(pixels);
    }
    void OnDrag(engine::Vec2 ratio) override {
        LocalPrepareThrowState::OnDrag(ratio);
        Lesson().OnStageDrag(ratio);
    }
    void OnRelease(bool isCanceled) override {
        tried.reset();
        if (Lesson().OnLetGo(isCanceled)) OnValidRelease();
        Lane().HideBallArcLine();
    }
    void OnTap() override { OnRelease(true); }
    void OnValidRelease() override {
        Play().throwParam = throwParam;
        changeToState = GetString(EBowlingPlayState::SingleBallPullBack);
        Lane().CameraFollowBall();
    }

private:
    ToturialPlay& Lesson() const { return dynamic_cast<ToturialPlay&>(*owner()); }

    void JudgeTry(Stage stage) {
        const bool hasMissed = *tried == stage;
        tried.reset();
        if (hasMissed) Lesson().OnMissed();
    }

    bool IsBallAtRest() const {
        constexpr float kNear = 0.001f; // metres
        return !wanted || std::abs(*wanted - Lane().GetBallHorizonNormalizePos()) < kNear;
    }

    void OnEnableHold(bool enable) {
        BowlingOperationUI* gesture = BowlingOperationUI::Current();
        if (!gesture) return;
        if (enable)
            gesture->EnableHold();
        else
            gesture->DisableHold();
    }

    std::optional<Stage> tried; // the lesson's stage when the finger came down, until that is judged
    bool hasLetGo = false;
    engine::Connection hold, lift;
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", PullStraightState)

}
