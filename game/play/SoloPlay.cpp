/*
 * Drives the loop of a solo play. NewRound leads to NewThrow, which sets up pins, ball and camera
 * and pushes the first state of a throw; from there the states lead on by themselves, updated once
 * a frame. When one of them calls EndCurrentThrow, Update sees the flag, and EndThrowLogic chooses
 * between another throw, another round and the finish. Derived plays change this through the
 * virtual steps.
 */
#include "game/play/SoloPlay.h"

#include "engine/base/Clock.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/throwing/BowlingMovementState.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/GameUtil.h"

namespace game {

SoloPlay::SoloPlay() { throwStates.statesRoot = kThrowStates; }

void SoloPlay::Dispose() {
    // The states go first, as the base then takes away the banners and controls of the throw.
    throwStates.Dispose();
    RegularPlay::Dispose();
}

void SoloPlay::PrepareData() {
    totalRound = Match().totalRound;
    scores = BowlingScoreKeeper(totalRound);
}

LaneSetup SoloPlay::DescribeLane() const {
    LaneSetup setup = RegularPlay::DescribeLane();
    setup.startOffset = 0;
    return setup;
}

void SoloPlay::OnSceneLoadedSetup() {
    RegularBowlingScene::Build(DescribeLane().NeedsSideWalls()).Owner().name = "SinglePlay Scene Setup";
    Match().selfPlayer = MatchInfoKeeper::LocalPlayer();
    Match().opponent.reset();
}

void SoloPlay::Update() {
    if (IsPaused()) return;
    throwStates.Update();
    // Checked after the states have had their update, so that a state which ends the throw isn't
    // popped while it still runs. During a pause the flag just waits.
    if (isCurrentThrowEnd) EndThrowLogic();
}

void SoloPlay::SetPaused(bool paused) {
    // This pointer is the pause itself: IsPaused reads it, and letting go of it resumes. It is set
    // before the check below, so that a pause between two lanes holds too.
    heldClock = paused ? engine::Clock::Hold() : nullptr;
    if (!sceneReady) return; // between two lanes
    if (auto* rolling = dynamic_cast<BowlingMovementState*>(throwStates.CurrentState()))
        rolling->SetPaused(paused);
    const bool isDrawing = throwStates.CurrentStateName() == GetString(EBowlingPlayState::SingleLocalPrepare);
    BowlingOperationUI* gesture = BowlingOperationUI::Current();
    // Outside of aiming the gesture stays untouched, or the end of a pause would enable it while
    // the ball rolls.
    if (!gesture || !isDrawing) return;
    if (!paused) return gesture->Enable();
    gesture->Disable();
    Lane().HideBallArcLine();
}

bool SoloPlay::IsAiming() const {
    const std::string state = throwStates.CurrentStateName();
    return state == GetString(EBowlingPlayState::ChooseBall) ||
           state == GetString(EBowlingPlayState::SingleLocalPrepare);
}

void SoloPlay::Reset() {
    heldClock.reset();
    isCurrentThrowEnd = false;
    throwStates.PopAllState();
    currenPlayer = EPlayer::LocalPlayer;
    // NewRound counts up before anything else, so the first round is 1.
    currentRound = 0;
}

void SoloPlay::NewRound() {
    currentRound++;
    currentThrow = 0;
    // Comes after the count, since overrides read `currentRound`, and before the lane is set up
    // for the round.
    PrepareRound();
    Lane().RoundSetup(currenPlayer);
    Tips().YourTurn(currentRound);
    NewThrow();
}

void SoloPlay::NewThrow() {
    RunPhysics(false);
    // Must precede ResetPins, which looks at the throws before this one: with 2 here, it reads
    // throw 1.
    currentThrow++;
    ResetPins(scores);
    GameLog::Log(engine::Concat("New throw [", currentRound, "/", currentThrow, "]"));
    Lane().Balls().ResetBall();
    Lane().GobackToPrepareCamera(EPlayer::LocalPlayer);
    throwStates.PushState(GetString(EBowlingPlayState::ChooseBall));
}

void SoloPlay::CheckThrowResult() {
    RegularPlay::CheckThrowResult();
    // Needs the mask that the base has just counted.
    const ERoundStatus status = scores.SetScoreMask(currentRound, currentThrow, fallenPins);
    Tips().ThrowResult(status, GameUtil::GetScore(fallenPins));
}

void SoloPlay::EndThrowLogic() {
    isCurrentThrowEnd = false;
    throwStates.PopState(); // the only one
    // The round is asked first: the last one still gets all its throws before the play finishes.
    if (!IsRoundFinish()) {
        Tips().Clear();
        NewThrow();
    } else if (IsLastRound()) {
        PlayFinish();
    } else {
        NewRound();
    }
}

}
