/*
 * Does the work of a single throw for all plays with pins. ResetPins picks the pins that stand
 * before it and keeps them in startPins; the questions about fallen or lying pins, the count and
 * the replay all go by that list. While the ball rolls, the states of the throw call in here, and
 * physics is switched on or off for them. CheckThrowResult then turns the fallen pins into a count
 * and a mask, from which derived plays keep score.
 */
#include "game/play/RegularPlay.h"

#include "common/GameConstDefine.h"
#include "common/rules/ScoreKeeper.h"
#include "engine/canvas/RectTransform.h"
#include "engine/physics/Physics.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Need.h"
#include "game/core/util/Random.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/UIManager.h"

namespace game {

RegularPlay::RegularPlay() {
    engine::Object& banners = NeedNew(GameConstDefine::BATTLE_TIP_UI_PATH, UIManager::Instance().Owner());
    banners.SetSiblingIndex(0); // a pause covers them
    tips = banners.Need<BattleTipUI>();
    changeEquip = SignalMgr::Subscribe<EGameEvent::ChangeEquip>(this, &RegularPlay::OnChangeEquip);
}

void RegularPlay::Dispose() {
    BowlingGameBase::Dispose();
    // The switch belongs to the engine and not to this play, so a throw that is broken off would
    // otherwise leave physics running.
    engine::Physics::SetAutomatic(false);
    changeEquip.Reset();
    UIManager::Instance().DestroyUserOperationUI();
    // The banners hang below the UI manager's object and not below this play, so they have to be
    // removed here, if they still exist.
    if (tips) Destroy(tips->Owner());
}

void RegularPlay::OnChangeEquip() {
    if (const EquipItem* pin = Equipment().currentPin()) Lane().PlayerChangePin(pin->id);
}

BattleTipUI& RegularPlay::Tips() const { return *tips; }

void RegularPlay::TellSpeed(float speed, float fastest) {
    constexpr float kToKmh = 3.6f;
    const float slowest = BowlingPlayConfig().ballVelZMin;
    // With a slowest speed of 5 and a fastest of 15, a throw of 10 shows 36 km/h and a ratio of
    // 0.5. `fastest` has to be above the slowest, since their difference is the divisor.
    ShowVelocity(speed * kToKmh, engine::Clamp01((speed - slowest) / (fastest - slowest)));
}

// ---- the ball rolls

void RegularPlay::RunPhysics(bool run) { engine::Physics::SetAutomatic(run); }

void RegularPlay::ShootBall() { Lane().bowlingBall().Throw(throwParam); }

void RegularPlay::BallEnterGutter() {
    LetIntoGutter();
    Lane().BallEnterGutterCinematic();
}

void RegularPlay::LetIntoGutter() {
    GameLog::Log("Ball enter gutter");
    RunPhysics(true);
    BowlingBall& ball = Lane().bowlingBall();
    // The ball goes on in the gutter with the velocity it had when it got there.
    ball.GutterMove(ball.Body().Velocity());
    if (!Lane().Setup().isLongField) Lane().Pins().SetNotCollidable(); // there, some may still be falling
}

void RegularPlay::BallTooSlow() {
    BowlingBall& ball = Lane().bowlingBall();
    const engine::Vec3 velocity = ball.Body().Velocity();
    GameLog::LogFormat("Ball too slow ({0}, {1}, {2})", velocity.x, velocity.y, velocity.z);
    ball.Stop();
    Lane().BallEnterPinAreaCinematic(EPlayer::LocalPlayer);
}

void RegularPlay::BallEnterPinArea() {
    GameLog::Log("Ball enter pin area");
    Lane().BallEnterPinAreaCinematic(currenPlayer);
}

bool RegularPlay::TryReplay() {
    const bool isRack = startPins.size() <= kPinCount; // larger fields aren't shown again
    if (!isRack || !DoAllLie()) return false;
    Lane().ResetPins(startPins);
    Lane().Pins().SetPinKinematic(true);
    // All ten pins stood before a strike. Had only three been left, 3 is not 10, and it is shown
    // as a spare.
    const bool isStrike = startPins.size() == Lane().Pins().bowlingPins().size();
    BeginReplay(isStrike);
    return true;
}

void RegularPlay::BeginReplay(bool isStrike) {
    Tips().Replay();
    if (isStrike) return Lane().StrikeCinematic(currenPlayer);
    Lane().SpareCinematic(currenPlayer);
}

// ---- the pins

bool RegularPlay::AreAllDown() const {
    // Also true if no pins stood at all.
    return std::ranges::all_of(startPins, [](auto& pin) { return pin->isFallen(); });
}

bool RegularPlay::DoAllLie(int pins) const {
    // A pin outside the mask passes unasked; the default mask has all bits set, so that none is
    // left out.
    return std::ranges::all_of(
        startPins, [&](auto& pin) { return !GameUtil::IsBitMasked(pins, pin->pinIndex) || pin->isLying(); });
}

bool RegularPlay::IsBallAmongPins() const {
    return Lane().Setup().isLongField && !Lane().IsBallExceedFloorEnd() &&
           !Lane().bowlingBall().enterGutter() && !Lane().IsBallTooSlow();
}

bool RegularPlay::IsCountFinal() const {
    // Pins at rest aren't enough: on a long field the ball may be on its way to the next ones.
    return !IsBallAmongPins() && std::ranges::all_of(startPins, [](auto& pin) { return pin->isSettled(); });
}

// ---- the result

void RegularPlay::CheckThrowResult() {
    GameLog::Log("Check throw result");
    // Starts from zero, so that a second call doesn't count pins twice.
    fallenPins = fallenCount = 0;
    for (auto& pin : startPins) {
        if (!pin->isFallen()) continue;
        fallenCount++;
        fallenPins |= GameUtil::PinBit(pin->pinIndex);
    }
}

void RegularPlay::DisplayThrowResult() { SignalMgr::Raise<EGameEvent::CheckThrowScore>(); }

// Works out the rack from the scores of this round alone, so `currentThrow` must already be that
// of the coming throw. After 7 of ten pins, 7 % 10 isn't 0 and the three others are set up. After
// 7 and 3 the sum is 10, and all ten return. After a strike and 4, 14 % 10 is 4, and the six that
// the second throw left stand.
void RegularPlay::ResetPins(const BowlingScoreKeeper& scores) {
    const PinList& pins = Lane().Pins().bowlingPins();
    int knockedDown = 0; // in this round, which may have had a strike before
    int lying = 0;       // a mask of the pins that the last throw has knocked down
    for (int i = 1; i < currentThrow; i++) {
        knockedDown += scores.GetThrowScore(currentRound, i);
        // Replaced and not added to: after a strike, its mask would otherwise take away pins of
        // the new rack.
        lying = scores.GetScoreMask(currentRound, i);
    }
    // Also true for the first throw of a round, where the loop doesn't run, so OnRackFull is
    // called then too. The list of pins must not be empty, as its size is the divisor.
    const bool isRackFull = knockedDown % int(pins.size()) == 0; // nothing fell, or all of them did
    if (isRackFull) {
        lying = 0;
        OnRackFull();
    }
    startPins.clear();
    for (auto& pin : pins)
        if (!GameUtil::IsBitMasked(lying, pin->pinIndex)) startPins.push_back(pin);
    GameLog::Log(lying == 0 ? "Reset all pins"
                            : engine::Concat("Throw ", currentThrow, " reset remain pins"));
    Lane().Pins().SetChance(NewChance());
    Lane().ResetPins(startPins);
}

}
