// Shows one of its child objects at a time. With tabs, the one that is on chooses.
#pragma once
#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/tween/Tween.h"

namespace game {

class PageView final : public engine::Component {
public:
    engine::Event<int> changing; // the page that begins to come in

    int Current() const { return current; }
    int Count() const;
    void ChangeTo(int page, bool animate = true); // which comes in from the side on which it lies

    COMPONENT_FIELDS()
    void OnAwake() override;

private:
    void Push(int way);
    void Slide(int page, int side);

    engine::Handle<engine::Object> tabs;        // holds the toggles, in the order of the pages
    engine::Handle<engine::Object> left, right; // buttons that push the page to their side, round and round
    int current = 0;
};

}
