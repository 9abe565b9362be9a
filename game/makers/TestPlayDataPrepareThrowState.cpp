// The state of the test play before each throw: ball, pins and aim line follow the numbers of its window in
// every frame, until "throw" is pressed there.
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

// Two paths lead to the lane. UpdateConfiguration swaps ball, pins and layout when the window
// reports a change, while UpdateConfigurationParam applies only the numbers and runs each frame.
// OnThrow leaves by naming the next state in changeToState.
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
        // Without this first call the lane would keep its former ball and pins until the window
        // next reports a change.
        UpdateConfiguration();
    }
    void OnUpdate() override { UpdateConfigurationParam(); }
    void OnExit() override {
        changingPins.Stop(); // it uses the play
        Lane().HideBallArcLine();
        TestPlay().HideRealBallArc();
        if (auto* control = BowlingOperationUI::Current()) control->Hide();
        for (auto* subscription : {&thrown, &updated, &edited}) subscription->Reset();
    }

private:
    TestDataPlay& TestPlay() { return dynamic_cast<TestDataPlay&>(Play()); }

    void OnThrow() {
        if (changingPins.IsRunning()) return; // they aren't all there yet
        // Numbers changed since the last frame still count, so throwParam matches the window at
        // the moment of the press.
        UpdateConfigurationParam();
        changeToState = GetString(EBowlingPlayState::SingleBallPullBack);
        Lane().CameraFollowBall();
    }
    // Switching on needs nothing here: the next frame sets the weights, once TestDataPlay::isFree
    // is true.
    void SetFreeEdit(bool on) {
        if (!on) UpdateConfiguration(); // ball and pins weigh again what their equipment does
    }

    // Takes the ball, the pins and their layout that the makers have chosen.
    void UpdateConfiguration() {
        const EquipDataKeeper::TestModel& model = Equipment().testModel;
        MatchInfoKeeper& match = Match();
        PlayerInfoInMatch& player = match.selfPlayer.value(); // set as the play began
        player.Pin = model.Pin();
        player.Ball = model.Ball();
        match.ResetBallQueue({model.Ball()});
        Lane().Balls().InitBall(match);
        Lane().Balls().ResetBall();
        // The pins are replaced before the parameters are applied, so that these reach the new
        // ones.
        Lane().Pins().ReplaceBowlingPin(model.pinId);
        Lane().Pins().ApplyPinParam(model.Pin());
        Lane().CameraHorizonFollowBall(); // it may be another ball
        // A change of layout that still runs is dropped before another begins. Without a PinPos
        // none follows, and OnThrow isn't held back.
        changingPins.Stop();
        if (model.PinPos) changingPins = StartTask(Lane(), TestPlay().OnChangePinPos());
        // This comes last, because in free edit its weights must override those that the equipment
        // has just set.
        UpdateConfigurationParam();
    }

    void UpdateConfigurationParam() {
        const BowlingPlayDataConfiguration& config = BowlingPlayConfig();
        if (TestDataPlay::isFree) SetWeights(config);
        // ballPosX is a share of the range: 0.5 puts the ball at half of ballHorizonRange.
        Lane().SetBallPositionByHorizonPos(Tuning().ballHorizonRange * config.ballPosX);
        // Worked out anew each frame, and kept in the play, so that the preview and the throw use
        // the same values.
        Play().throwParam = TestThrow(config);
        Lane().PreviewBallArc(Play().throwParam);
        TestPlay().PreviewRealBallArc();
        if (auto* control = BowlingOperationUI::Current())
            control->ShowDrawn({config.touchPosX, config.touchPosY});
    }
    // In free edit this runs each frame, so that pins which have just been replaced get these
    // values too.
    void SetWeights(const BowlingPlayDataConfiguration& config) {
        BowlingBall& ball = Lane().bowlingBall();
        ball.SetMass(config.ballMass);
        ball.SetScale(config.ballScale);
        for (auto& pin : Lane().Pins().bowlingPins()) {
            pin->SetMass(config.pinMass);
            pin->SetCenterOfMass(config.centerOfMass);
        }
    }

    engine::TaskHandle changingPins;
    engine::Connection thrown, updated, edited;
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", TestPlayDataPrepareThrowState)

}
