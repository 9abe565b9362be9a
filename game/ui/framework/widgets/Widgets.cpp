// Small parts that layouts place, and that no other code knows of.
#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/tween/Tween.h"

using namespace engine;

namespace game {

namespace {

// The knob of a switch slides to the side that says its state, and can be pushed there.
class ToggleSwitcher final : public TouchTarget {
public:
    COMPONENT_FIELDS()
    bool TakesPress() const override { return false; }
    bool TakesDrag(Vec2 way) const override { return std::abs(way.x) > std::abs(way.y); }
    void OnDragBegin(const CanvasTouch& touch) override {
        auto& toggle = Owner().Need<Toggle>();
        const bool isPushedOn = touch.place.x > touch.start.x;
        if (isPushedOn != toggle.IsOn()) toggle.Click();
    }
    void OnEnable() override { MoveKnob(1); }
    void OnUpdate() override { MoveKnob(std::min(1.f, Clock::RealDelta() * speed)); }

private:
    void MoveKnob(float part) { // of the way that is left
        constexpr float kNear = 0.5f;
        if (!knob) return;
        const float target = Owner().Need<Toggle>().IsOn() ? travel : -travel;
        const Vec2 place = knob->AnchoredPosition();
        if (std::abs(place.x - target) < kNear) part = 1;
        if (place.x != target) knob->SetAnchoredPosition({Lerp(place.x, target, part), place.y});
    }

    Handle<RectTransform> knob;
    float travel = 0; // from the middle to either side
    float speed = 18; // part of the way that is left, a second
};
REGISTER_COMPONENT(ToggleSwitcher)
DEFINE_FIELDS(ToggleSwitcher, knob, travel, speed)

// Follows the pointer a little and slowly, as if it lay deeper than the rest.
class TiltMoveUI final : public Component {
public:
    COMPONENT_FIELDS()
    void OnAwake() override { home = Owner().Need<RectTransform>().AnchoredPosition(); }
    void OnUpdate() override {
        if (!Input::HasPointer()) return;
        const Vec2 half = Vec2{float(Screen::Width()), float(Screen::Height())} / 2;
        const Vec2 target = (Input::Pointer() - half) / half * moveRange;
        // A spring that is damped just so much that it doesn't swing.
        const float seconds = Clock::FrameDelta(), stiffness = 2 / smoothTime;
        const float left = std::exp(-stiffness * seconds);
        const Vec2 away = offset - target, step = (velocity + away * stiffness) * seconds;
        velocity = (velocity - step * stiffness) * left;
        offset = target + (away + step) * left;
        Owner().rect->SetAnchoredPosition(home + offset);
    }

private:
    Vec2 moveRange{100, 100}; // to either side
    float smoothTime = 1;     // about how many seconds it takes
    Vec2 home, offset, velocity;
};
REGISTER_COMPONENT(TiltMoveUI)
DEFINE_FIELDS(TiltMoveUI, moveRange, smoothTime)

// Puts the children of an object in the 3D world in rows.
class GridInWorld final : public Component {
public:
    COMPONENT_FIELDS()
    void OnEnable() override {
        const auto& children = Owner().Children();
        const int count = std::min(int(children.size()), row * col);
        for (int i = 0; i < count; i++)
            children[std::size_t(i)]->SetLocalPosition({spacex * float(i / col), 0, spacez * float(i % col)});
    }

private:
    int row = 0, col = 0;         // how many rows, and how many in each
    float spacex = 0, spacez = 0; // from row to row, and inside one
};
REGISTER_COMPONENT(GridInWorld)
DEFINE_FIELDS(GridInWorld, row, col, spacex, spacez)

// Two pages that take turns. The left button brings the other one from the right, and vice versa.
class ScrollViewSwitch final : public Component {
public:
    COMPONENT_FIELDS()
    void OnStart() override {
        home = Page(0).AnchoredPosition();
        Page(1).SetAnchoredPosition({home.x + Page(0).Size().x, home.y});
        btnLeft->clicked.Connect(this, [this] { SlideTo(-1); });
        btnRight->clicked.Connect(this, [this] { SlideTo(1); });
    }

private:
    RectTransform& Page(int page) const {
        return *parentTrans->Owner().Children().at(std::size_t(page))->rect;
    }
    void SlideTo(int side) { // -1: to the left, 1: to the right
        constexpr float kSeconds = 0.3f;
        if (side == slidingTo) return;
        slidingTo = side;
        const float way = float(side) * Page(0).Size().x;
        RectTransform &goes = Page(current), &comes = Page(1 - current);
        current = 1 - current;
        for (const RectTransform* page : {&goes, &comes}) Tween::KillAll(page->Owner());
        comes.SetAnchoredPosition({home.x - way, home.y});
        Tween::Anchored(goes, {home.x + way, home.y}, kSeconds);
        Tween::Anchored(comes, home, kSeconds).OnComplete(Guarded(this, [this] { slidingTo = 0; }));
    }

    Handle<Button> btnLeft, btnRight;  // all three are needed
    Handle<RectTransform> parentTrans; // of the pages
    int current = 0;
    int slidingTo = 0; // 0: nothing moves
    Vec2 home;         // of the page that is seen
};
REGISTER_COMPONENT(ScrollViewSwitch)
DEFINE_FIELDS(ScrollViewSwitch, btnLeft, btnRight, parentTrans)

// Larger on screens that are wider than the design, so that a header still reaches from edge to edge.
class TokenTopScale final : public Component {
public:
    void OnStart() override {
        const float aspect = float(Screen::Width()) / float(Screen::Height());
        const float wider = std::max(1.f, aspect * Canvas::kDesignSize.y / Canvas::kDesignSize.x);
        Owner().SetLocalScale({wider, wider, 1});
    }
};
REGISTER_COMPONENT(TokenTopScale)

// What is inside always fills the screen's height, while a canvas keeps its width in sight. Narrow screens
// cut off its sides.
class MatchScreenHeight final : public Component {
public:
    void OnStart() override { Fit(); }
    void OnLateUpdate() override { Fit(); }

private:
    void Fit() {
        const Canvas* canvas = Owner().Need<RectTransform>().FindCanvas();
        if (!canvas) return;
        const float scale = float(Screen::Height()) / Canvas::kDesignSize.y / canvas->Scale();
        const Vec2 size = canvas->Owner().rect->Size() / scale;
        if (size == Owner().rect->Size() && scale == Owner().LocalScale().x) return;
        Owner().SetLocalScale({scale, scale, 1});
        Owner().rect->SetSize(size);
    }
};
REGISTER_COMPONENT(MatchScreenHeight)

}

}
