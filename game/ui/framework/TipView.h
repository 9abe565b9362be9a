// Short notices that rise, stay until they are read and go, one after another.
#pragma once
#include "engine/tween/Tween.h"
#include "game/ui/framework/View.h"

#include <deque>

namespace engine {
class CanvasGroup;
class Text;
}

namespace game {

class TipView final : public View {
public:
    TipView();
    // Shows a notice after all that wait or, with `instantShow`, at once in place of the current one.
    void Show(const std::string& text, bool instantShow);
    void Clear();

    COMPONENT_FIELDS()

private:
    engine::Vec2 Place() const; // where the next one stays
    void ShowNow(const std::string& text);
    void ShowNext();

    float tipInitPosY = 300, tipOffsetY = 500; // where it stays, and how far it comes and goes
    Part<engine::CanvasGroup> group;
    Part<engine::Text> label;
    std::deque<std::string> waiting;
    engine::Sequence motion;
};

}
