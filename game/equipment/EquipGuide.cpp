#include "game/equipment/EquipGuide.h"

namespace game::EquipGuide {

void GoOn(int stage, engine::RectTransform* next) {
    Guides::guideEquipStage = stage;
    Guides::GuideRect(next);
}
void PinGoOn(int stage, engine::RectTransform* next) {
    Guides::guideEquipPinStage = stage;
    Guides::GuideRect(next);
}

void End(bool syncServer) {
    if (!Guides::guidingEquip) return;
    Guides::HideGuide();
    Guides::FinishGuideEquip(syncServer);
}
void PinEnd() {
    if (!Guides::guidingEquipPin) return;
    Guides::guidingEquipPin = false;
    Guides::HideGuide();
}

}
