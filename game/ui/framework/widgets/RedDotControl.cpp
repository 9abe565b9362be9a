/*
 * Both conditional calls end in Show or Hide; Show derives style and text from the number: 0 gives
 * no text, 99 gives "99", and 100 gives "99+" in the wide style.
 */
#include "game/ui/framework/widgets/RedDotControl.h"

#include "engine/scene/Layout.h"

namespace game {

REGISTER_COMPONENT(RedDotControl)

void RedDotControl::Show(int num) {
    const bool isMany = num > 99;
    Owner().SetActive(true);
    engine::ApplyStyle(Owner(), isMany ? "dot-wide" : "dot");
    if (isMany)
        dotNum->SetText("99+");
    else
        dotNum->SetText(num > 0 ? std::to_string(num) : "");
}

void RedDotControl::ShowCount(int num) {
    if (num <= 0) return Hide();
    Show(num);
}

void RedDotControl::ShowIf(bool isNew) {
    if (!isNew) return Hide();
    Show();
}

}
