// The two older guides (what shows a player where to tap) through the windows of the equipment: one to a
// ball's next level, and one to pins that are new. GuideManager knows how far each has come. Only developers
// start them, by GuideManager::StartGuideEquip and StartGuideEquipPin.
#pragma once
#include "game/ui/guide/Guide.h"

namespace game::EquipGuide {

using BallStage = GuideManager::EEquipStage;
using PinStage = GuideManager::EEquipPinStage;

bool IsAt(BallStage stage);
bool IsAt(PinStage stage);

// Goes on to a stage, and highlights its control, if there is one.
void GoOn(BallStage stage, engine::RectTransform* control = nullptr);
void GoOn(PinStage stage, engine::RectTransform* control);
// Does so if the guide is at `from`, and tells statistics of this `step`.
void Advance(BallStage from, BallStage to, const char* step, engine::RectTransform* control = nullptr);

// These end a guide at any stage, and do nothing when it isn't under way. Only EndBall and EndPins tell the
// server that the player has seen it.
void EndBall();
void LeaveBall();
void EndPins();
void LeavePins();

}
