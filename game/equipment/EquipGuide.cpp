/*
 * Moves the two guides along, with their state held in GuideManager: a flag for being under way
 * and a stage. Advance and the functions that end a guide check this state first, so windows may
 * call them at any time; GoOn sets the stage unconditionally.
 */
#include "game/equipment/EquipGuide.h"

#include "game/data/managers/GAHelper.h"

namespace game::EquipGuide {

using Guides = GuideManager;

bool IsAt(BallStage stage) { return Guides::guidingEquip && Guides::guideEquipStage == stage; }
bool IsAt(PinStage stage) { return Guides::guidingEquipPin && Guides::guideEquipPinStage == stage; }

void GoOn(BallStage stage, engine::RectTransform* control) {
    Guides::guideEquipStage = stage;
    Guides::GuideRect(control);
}
void GoOn(PinStage stage, engine::RectTransform* control) {
    Guides::guideEquipPinStage = stage;
    Guides::GuideRect(control);
}

void Advance(BallStage from, BallStage to, const char* step, engine::RectTransform* control) {
    if (!IsAt(from)) return;
    GAHelper::TutorialLog(step);
    GoOn(to, control);
}

static void FinishBall(bool tellsServer) {
    if (!Guides::guidingEquip) return;
    Guides::HideGuide();
    Guides::FinishGuideEquip(tellsServer);
}
void EndBall() { FinishBall(true); }
void LeaveBall() { FinishBall(false); }

void LeavePins() {
    if (!Guides::guidingEquipPin) return;
    Guides::HideGuide();
    Guides::guidingEquipPin = false;
}
void EndPins() {
    // Tested here as well, because LeavePins clears the flag: afterwards nothing would tell
    // whether there was a guide to finish.
    if (!Guides::guidingEquipPin) return;
    LeavePins();
    Guides::FinishGuideEquipPin();
}

}
