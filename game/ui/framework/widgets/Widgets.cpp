// Small parts that layouts place and nobody talks to.
#include "engine/base/Clock.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Program.h"
#include "game/core/signal/SignalMgr.h"

using namespace engine;

namespace game {

namespace {

// Makes the links of a text work: "url" opens the address that it shows, any other is told to who listens.
class TextSelector final : public Component {
public:
    void OnAwake() override { Owner().Add<TextLinks>().clicked.Connect(this, &TextSelector::OnLink); }

private:
    void OnLink(const TextLink& link) {
        if (link.id == "url")
            OpenInBrowser(link.text);
        else
            SignalMgr::Raise(EGameEvent::OnClickLink, link.id);
    }
};
REGISTER_COMPONENT(TextSelector)

// The knob of a switch slides to the side that says its state.
class ToggleSwitcher final : public Component {
public:
    COMPONENT_FIELDS()
    void OnEnable() override { Move(1); }
    void OnUpdate() override { Move(std::min(1.f, Clock::RealDelta() * speed)); }

private:
    void Move(float part) {
        if (!knob) return;
        float target = Owner().Need<Toggle>().IsOn() ? travel : -travel;
        Vec2 place = knob->AnchoredPosition();
        if (std::abs(place.x - target) < 0.5f) part = 1;
        if (place.x != target) knob->SetAnchoredPosition({Lerp(place.x, target, part), place.y});
    }

    Handle<RectTransform> knob;
    float travel = 0; // from the middle
    float speed = 18;
};
REGISTER_COMPONENT(ToggleSwitcher)
DEFINE_FIELDS(ToggleSwitcher, knob, travel, speed)

}

}
