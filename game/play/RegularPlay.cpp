#include "game/play/RegularPlay.h"

#include "common/GameConstDefine.h"
#include "common/rules/ScoreKeeper.h"
#include "engine/canvas/RectTransform.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Random.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/play/battle/BattleWindow.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"

namespace game {

RegularPlay::RegularPlay() {
    if (engine::Object* object =
            engine::Instantiate(GameConstDefine::BATTLE_TIP_UI_PATH, &UIManager::Instance().Owner())) {
        object->SetSiblingIndex(0); // a pause covers it
        tips = object->Get<BattleTipUI>();
    }
    changeEquip = SignalMgr::Subscribe<EGameEvent::ChangeEquip>(this, &RegularPlay::OnChangeEquip);
}

void RegularPlay::Dispose() {
    BowlingGameBase::Dispose();
    engine::Physics::SetAutomatic(false);
    changeEquip.Reset();
    UIManager::Instance().DestroyUserOperationUI();
    if (tips) Destroy(tips->Owner());
}

BattleTipUI& RegularPlay::Tips() const { return *tips; }

void RegularPlay::OnChangeEquip() {
    if (const EquipItem* pin = Module<EquipDataKeeper>::Instance()->currentPin())
        Lane().PlayerChangePin(pin->id);
}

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

bool RegularPlay::AreAllDown() const {
    return std::ranges::all_of(startPins, [](auto& pin) { return pin->isFallen(); });
}

bool RegularPlay::DoAllLie(int pins) const {
    return std::ranges::all_of(
        startPins, [&](auto& pin) { return !GameUtil::IsBitMasked(pins, pin->pinIndex) || pin->isLying(); });
}

bool RegularPlay::IsBallAmongPins() const {
    return Lane().Setup().isLongField && !Lane().IsBallExceedFloorEnd() &&
           !Lane().bowlingBall().enterGutter() && !Lane().IsBallTooSlow();
}

bool RegularPlay::IsCountFinal() const {
    return !IsBallAmongPins() && std::ranges::all_of(startPins, [](auto& pin) { return pin->isSettled(); });
}

bool RegularPlay::LookAgain() {
    if (startPins.size() > kPinCount || !DoAllLie()) return false;
    Lane().ResetPins(startPins);
    Lane().Pins().SetPinKinematic(true);
    BeginReplay(startPins.size() == Lane().Pins().bowlingPins().size());
    return true;
}

void RegularPlay::BeginReplay(bool isStrike) {
    Tips().Replay();
    if (isStrike)
        Lane().StrikeCinematic(currenPlayer);
    else
        Lane().SpareCinematic(currenPlayer);
}

void RegularPlay::CheckThrowResult() {
    GameLog::Log("Check throw result");
    fallenPins = fallenCount = 0;
    for (auto& pin : startPins) {
        if (!pin->isFallen()) continue;
        fallenCount++;
        fallenPins |= GameUtil::PinBit(pin->pinIndex);
    }
}

void RegularPlay::DisplayThrowResult() { SignalMgr::Raise<EGameEvent::CheckThrowScore>(); }

void RegularPlay::ResetPins(const BowlingScoreKeeper& scores) {
    const PinList& pins = Lane().Pins().bowlingPins();
    int down = 0, lying = 0; // in this round; after the last throw, as a mask
    for (int i = 1; i < currentThrow; i++) {
        down += scores.GetThrowScore(currentRound, i);
        lying = scores.GetScoreMask(currentRound, i);
    }
    if (down % int(pins.size()) == 0) { // nothing fell, or all of them did
        lying = 0;
        if (battleWindow) battleWindow->ShowPinPreview(0);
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
