// The two older guides (what shows a player where to tap) through the windows of the equipment. "Equip"
// leads to a ball's next level, "Pin" to pins that are new. GuideManager keeps their stages. Only developers
// start them, by GuideManager::StartGuideEquip and StartGuideEquipPin.
#pragma once
#include "game/ui/guide/Guide.h"

namespace game::EquipGuide {

using Guides = GuideManager;

inline bool IsAt(int stage) { return Guides::guidingEquip && Guides::guideEquipStage == stage; }
inline bool IsPinAt(int stage) { return Guides::guidingEquipPin && Guides::guideEquipPinStage == stage; }

// Goes on to a stage, and highlights its control `next`.
void GoOn(int stage, engine::RectTransform* next);
void PinGoOn(int stage, engine::RectTransform* next);

// Ends the guide at any stage. `syncServer` is false when the player has only left the window.
void End(bool syncServer = true);
void PinEnd();

}
