// The throw follows the numbers of the tuning window, every frame, until its button lets go.
#include "common/lane/ThrowUtil.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/makers/TestDataPlay.h"
#include "game/makers/TestThrow.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/play/throwing/ThrowState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"

namespace game {

ThrowParam TestThrow(const BowlingPlayDataConfiguration& config) {
    const engine::Vec2 stick{config.touchPosX, config.touchPosY};
    const float power = engine::Clamp01(config.operationArea > 0 ? stick.y / config.operationArea : 1);
    ThrowParam thrown =
        GameUtil::CaculateShootParam({stick.x, power}, config.ballVelZMax, config.lineLength, config);
    const float angle = std::abs(config.curPointerAngle);
    const float turn = config.pointerAngleRange > 0 ? engine::Clamp01(angle / config.pointerAngleRange) : 0;
    const engine::Curve& curve = config.ballAngle >= angle ? config.thinAngleCurve : config.wideAngleCurve;
    thrown.velocityXOffset = (config.curPointerAngle >= 0 ? -1.f : 1.f) * curve.At(turn);
    thrown.stickRatio = stick;
    return thrown;
}

class TestPlayDataPrepareThrowState : public ThrowState {
protected:
    void OnEnter() override {
        using Self = TestPlayDataPrepareThrowState;
        Lane().CameraHorizonFollowBall();
        Play().throwParam = {};
        SignalMgr::Raise<EGameEvent::PlayerRoundEnter>(EPlayer::LocalPlayer);
        thrown = SignalMgr::Subscribe<EGameEvent::TestPlayDataThrow>(this, &Self::OnThrow);
        updated = SignalMgr::Subscribe<EGameEvent::TestPlayDataUpdated>(this, &Self::UpdateConfiguration);
        edited = SignalMgr::Subscribe<EGameEvent::SetCanFreeEdit>(this, &Self::SetFreeEdit);
        UpdateConfiguration();
    }
    void OnUpdate() override { UpdateConfigurationParam(); }
    void OnExit() override {
        Lane().HideBallArcLine();
        TestPlay().HideRealBallArc();
        if (auto* control = BowlingOperationUI::Current()) control->Hide();
        for (auto* subscription : {&thrown, &updated, &edited}) subscription->Reset();
    }

private:
    TestDataPlay& TestPlay() { return dynamic_cast<TestDataPlay&>(Play()); }

    void OnThrow() {
        if (changing.IsRunning()) return; // the pins aren't all there yet
        UpdateConfigurationParam();
        changeToState = GetString(EBowlingPlayState::SingleBallPullBack);
        Lane().CameraFollowBall();
    }
    void SetFreeEdit(bool on) {
        TestEdit::isFree = on;
        if (!on) UpdateConfiguration(); // back to what they weigh
    }

    void UpdateConfiguration() {
        const EquipDataKeeper::TestModel& model = Module<EquipDataKeeper>::Instance()->testModel;
        MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
        match.selfPlayer->Pin = model.Pin();
        match.selfPlayer->Ball = model.Ball();
        match.ResetBallQueue({model.Ball()});
        Lane().Balls().InitBall(match);
        Lane().Balls().ResetBall();
        Lane().Pins().ReplaceBowlingPin(model.pinId);
        Lane().Pins().ApplyPinParam(model.Pin());
        Lane().CameraHorizonFollowBall(); // it may be another ball
        changing.Stop();
        if (model.PinPos) changing = StartTask(Lane(), TestPlay().OnChangePinPos());
        UpdateConfigurationParam();
    }

    void UpdateConfigurationParam() {
        const BowlingPlayDataConfiguration& config = BowlingPlayConfig();
        BowlingBall& ball = Lane().bowlingBall();
        if (TestEdit::isFree) {
            ball.SetMass(config.ballMass);
            ball.SetScale(config.ballScale);
            for (auto& pin : Lane().Pins().bowlingPins()) {
                pin->SetMass(config.pinMass);
                pin->SetCenterOfMass(config.centerOfMass);
            }
        }
        Lane().SetBallPositionByHorizonPos(Tuning().ballHorizonRange * config.ballPosX);
        Play().throwParam = TestThrow(config);
        Lane().PreviewBallArc(Play().throwParam);
        TestPlay().PreviewRealBallArc();
        if (auto* control = BowlingOperationUI::Current())
            control->ShowDrawn({config.touchPosX, config.touchPosY});
    }

    engine::TaskHandle changing; // of the pins
    engine::Connection thrown, updated, edited;
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", TestPlayDataPrepareThrowState)

}
