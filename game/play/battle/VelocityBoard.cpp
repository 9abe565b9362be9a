#include "game/play/battle/VelocityBoard.h"

#include "engine/base/Text.h"
#include "engine/tween/Tween.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(VelocityBoard)

void VelocityBoard::Show(float kmh, float ratio) {
    constexpr float kSeconds = 1;
    BubblePopupWindow::Show();
    Tween::Number(*this, 0, 1, kSeconds, [this, kmh, ratio](float part) {
        number->SetText(Format("{0:F1}", kmh * part));
        power->fill = ratio * part;
    });
}

}
