// Short notices that need no answer. Each rises, stays until it is read and goes; then comes the next.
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
    engine::Vec2 FindPlace() const;
    void ShowNow(const std::string& text);
    void ShowNext();

    float tipInitPosY = 300; // the height at which a notice stays
    float tipOffsetY = 500;  // how far it rises to there, and then on
    Part<engine::CanvasGroup> group;
    Part<engine::Text> label;
    std::deque<std::string> waiting;
    engine::Sequence motion;
};

}
