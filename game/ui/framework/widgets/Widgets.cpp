// Small parts that layouts place and nobody talks to.
#include "engine/base/Clock.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Input.h"
#include "engine/platform/Program.h"
#include "engine/platform/Screen.h"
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
            SignalMgr::Raise<EGameEvent::OnClickLink>(link.id);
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

// Moves as if it lay deeper than the rest. The pointer stands in for the tilt of a phone.
class TiltMoveUI final : public Component {
public:
    COMPONENT_FIELDS()
    void OnAwake() override { home = Owner().Need<RectTransform>().AnchoredPosition(); }
    void OnUpdate() override {
        if (!Input::HasPointer()) return;
        const Vec2 half = Vec2{float(Screen::Width()), float(Screen::Height())} / 2;
        const Vec2 target = (Input::Pointer() - half) / half * moveRange;
        // A spring that doesn't swing.
        const float seconds = Clock::FrameDelta(), stiffness = 2 / smoothTime;
        const float left = std::exp(-stiffness * seconds);
        const Vec2 away = offset - target, step = (velocity + away * stiffness) * seconds;
        velocity = (velocity - step * stiffness) * left;
        offset = target + (away + step) * left;
        Owner().rect->SetAnchoredPosition(home + offset);
    }

private:
    Vec2 moveRange{100, 100}; // each way
    float smoothTime = 1;
    Vec2 home, offset, velocity;
};
REGISTER_COMPONENT(TiltMoveUI)
DEFINE_FIELDS(TiltMoveUI, moveRange, smoothTime)

// Puts the children of an object in the 3D world in rows.
class GridInWorld final : public Component {
public:
    COMPONENT_FIELDS()
    void OnEnable() override {
        auto& children = Owner().Children();
        for (int i = 0; i < std::min(int(children.size()), row * col); i++)
            children[std::size_t(i)]->SetLocalPosition({spacex * float(i / col), 0, spacez * float(i % col)});
    }

private:
    int row = 0, col = 0;
    float spacex = 0, spacez = 0; // from row to row, and inside one
};
REGISTER_COMPONENT(GridInWorld)
DEFINE_FIELDS(GridInWorld, row, col, spacex, spacez)

}

}
