#include "engine/canvas/TouchTarget.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Clicks.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Taps.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Input.h"
#include "engine/scene/World.h"

namespace engine {

REGISTER_COMPONENT(TouchArea)
DEFINE_FIELDS(TouchArea, takesHold, takesDrag, sideways)

namespace CanvasInput {

Event<const TouchTarget&> clicking;
Event<> backPressed;

namespace {

constexpr float kDragStart = 20, kStroke = 40; // canvas units
constexpr double kHoldSeconds = 0.5;

// A finger that went down on the interface.
struct Finger {
    CanvasTouch touch;
    Handle<Canvas> canvas;
    Handle<Object> hit;
    Handle<TouchTarget> pressed, dragged;
    Handle<TouchTarget> resting; // in place of `pressed`: its part of the interface takes no touches now
    double since = 0;
    bool hasStrayed = false; // in a list, too far for a tap, also if that moves another way
    bool hasHeld = false, hasDragged = false, over = false;
    Taps::Tap tap = Taps::Tap::Meant;
};
const Handle<TouchTarget>& Tapped(const Finger& finger) {
    return finger.pressed ? finger.pressed : finger.resting;
}
std::vector<std::shared_ptr<Finger>> fingers;
Handle<TouchTarget> hovered;

// What the last finger pressed.
struct {
    Handle<TouchTarget> target;
    Vec2 place;
} pressed;

Object* HitBelow(const RectTransform& rect, Vec3 place) {
    auto isOn = [](auto* part) { return part && part->IsActive(); };
    if (isOn(rect.group) && !rect.group->blocksTouches) return nullptr;
    bool contains = (isOn(rect.mask) || isOn(rect.graphic)) && rect.Contains(place);
    if (isOn(rect.mask) && !contains) return nullptr;
    auto& children = rect.Owner().Children();
    for (std::size_t i = children.size(); i-- > 0;)
        if (children[i]->IsActive() && children[i]->rect)
            if (Object* hit = HitBelow(*children[i]->rect, place)) return hit;
    return isOn(rect.graphic) && rect.graphic->touchable && contains ? &rect.Owner() : nullptr;
}

Object* Hit(Vec2 pixels, Canvas*& canvas) {
    auto& all = Canvas::All();
    for (std::size_t i = all.size(); i-- > 0;) {
        canvas = all[i];
        if (Object* hit = HitBelow(*canvas->Owner().rect, canvas->FromScreen(pixels))) return hit;
    }
    return nullptr;
}

template <class F> TouchTarget* Nearest(const Object* object, F&& takes) {
    for (; object; object = object->Parent())
        for (auto& component : object->Components())
            if (auto* target = dynamic_cast<TouchTarget*>(component.get()))
                if (target->IsActive() && takes(*target)) return target;
    return nullptr;
}

// A list, say, whichever way it moves.
bool IsDragged(const Object* object) {
    return Nearest(object, [](auto& target) { return target.TakesDrag({1, 0}) || target.TakesDrag({0, 1}); });
}

bool IsInteractable(const Object* object) {
    for (; object; object = object->Parent())
        if (CanvasGroup* group = object->rect ? object->rect->group : nullptr)
            if (group->IsActive() && !group->interactable) return false;
    return true;
}

TouchTarget* Pressable(const Object* hit) {
    return Nearest(hit, [](auto& target) { return target.TakesPress(); });
}

template <class A> void Tell(const Handle<TouchTarget>& target, void (TouchTarget::*method)(A),
                             const std::type_identity_t<A>& what) {
    if (target) RunGuarded("touch", [&] { (target.Get()->*method)(what); });
}

bool StopsWhatMoves(const Object* hit) {
    bool stops = false;
    Nearest(hit, [&](auto& target) {
        stops |= target.StopMoving();
        return false; // each of them stops
    });
    return stops;
}

void EndDrag(Finger& finger) {
    Tell(std::exchange(finger.dragged, {}), &TouchTarget::OnDragEnd, finger.touch);
}

// A touch anywhere else ends typing.
void LeaveField(const Object* hit) {
    InputField* field = InputField::Focused();
    if (field && Nearest(hit, [&](auto& target) { return &target == field; }) != field)
        RunGuarded("touch", [&] { field->EndEdit(); });
}

void Press(const Touch& touch) {
    Canvas* canvas = nullptr;
    Object* hit = Hit(touch.position, canvas);
    LeaveField(hit);
    pressed = {{}, touch.position};
    if (!hit) return Taps::ForgetLast();
    auto finger = std::make_shared<Finger>();
    finger->canvas = canvas;
    finger->hit = hit;
    finger->since = touch.since;
    finger->touch.finger = touch.finger;
    finger->touch.scale = canvas->Scale();
    finger->touch.place = finger->touch.start = canvas->FromScreen(touch.position);
    const bool stops = StopsWhatMoves(hit);
    TouchTarget* target = Pressable(hit);
    const bool reacts = target && IsInteractable(&target->Owner());
    finger->tap = Taps::Judge(*canvas, touch, *hit, reacts ? target : nullptr);
    if (finger->tap != Taps::Tap::Stops) (reacts ? finger->pressed : finger->resting) = target;
    pressed.target = finger->pressed;
    if (stops) Taps::ForgetLast(); // the next tap is for what has stopped there
    fingers.push_back(finger);
    Tell(finger->pressed, &TouchTarget::OnPress, finger->touch);
}

void Follow(Finger& finger, const Touch& touch) {
    finger.touch.place = finger.canvas->FromScreen(touch.position);
    finger.touch.moved = touch.delta / finger.touch.scale;
    finger.touch.speed = touch.speed / finger.touch.scale;
    if (finger.dragged && !finger.dragged->IsActive()) return EndDrag(finger); // its page has closed
    if (finger.dragged) return Tell(finger.dragged, &TouchTarget::OnDrag, finger.touch);
    if (finger.hasHeld || finger.hasDragged) return;
    const Vec2 way = (finger.touch.place - finger.touch.start).XY() * Canvas::kUnitsPerWorld;
    if (way.Length() > kDragStart) {
        // Hands may slip on a button; in a list, only as far as nobody strokes.
        finger.hasStrayed |= way.Length() > kStroke && IsDragged(finger.hit.Get());
        TouchTarget* target = Nearest(finger.hit.Get(), [&](auto& t) { return t.TakesDrag(way); });
        if (!target || !IsInteractable(&target->Owner())) return;
        // A finger that slips on a control still taps it, unless a list already scrolls.
        const TouchTarget* tapped = Tapped(finger).Get();
        const bool isSlip = tapped && tapped != target && !target->Scrolls(way);
        if (isSlip && way.Length() <= kStroke) return;
        const Handle<TouchTarget> taken = target;
        for (std::size_t i = 0; i < fingers.size(); i++) // it follows the last finger alone
            if (const auto other = fingers[i]; other->dragged == taken) EndDrag(*other);
        finger.dragged = taken;
        finger.hasDragged = true;
        if (finger.pressed.Get() != target) {
            Tell(finger.pressed, &TouchTarget::OnRelease, finger.touch);
            finger.pressed.Reset();
        }
        // It takes hold where the way became a drag, which a quick finger has left far behind.
        CanvasTouch begin = finger.touch;
        begin.place = Lerp(begin.start, begin.place, kDragStart / way.Length());
        begin.moved = {};
        finger.touch.moved = way * (1 - kDragStart / way.Length());
        Tell(finger.dragged, &TouchTarget::OnDragBegin, begin);
        Tell(finger.dragged, &TouchTarget::OnDrag, finger.touch);
    } else if (!finger.hasStrayed && finger.pressed && finger.pressed->TakesHold() &&
               touch.at - touch.since >= kHoldSeconds && IsInteractable(&finger.pressed->Owner())) {
        finger.hasHeld = true;
        Handle<TouchTarget> target = std::exchange(finger.pressed, {});
        Tell(target, &TouchTarget::OnHold, finger.touch);
        Tell(target, &TouchTarget::OnRelease, finger.touch);
    }
}

void Click(const Finger& finger, TouchTarget& target) {
    Taps::NoteClick(target, finger.since);
    clicking.Raise(target);
    const auto* deliberate = target.Owner().Get<DeliberateClick>();
    if (finger.tap == Taps::Tap::Doubted && deliberate->doubt)
        RunGuarded("touch", deliberate->doubt);
    else
        Tell(finger.pressed, &TouchTarget::OnClick, finger.touch);
}

void Release(Finger& finger, bool clicks, Vec2 pixels) {
    finger.over = true;
    EndDrag(finger);
    Canvas* canvas = nullptr;
    Object* hit = clicks && !finger.hasStrayed && !finger.hasDragged ? Hit(pixels, canvas) : nullptr;
    const Handle<TouchTarget> target = Pressable(hit);
    const bool isClicked = target && target == Tapped(finger);
    const bool isFollowed = isClicked && finger.pressed && finger.tap != Taps::Tap::Felt &&
                            target->Reacts() && IsInteractable(&target->Owner()) &&
                            Taps::MayClick(*target, finger.since);
    if (isFollowed) Click(finger, *target);
    Tell(finger.pressed, &TouchTarget::OnRelease, finger.touch);
    if (isClicked && !isFollowed) Tell(target, &TouchTarget::OnRefuse, finger.touch);
}

void Hover() {
    Canvas* canvas = nullptr;
    Object* hit = Input::HasPointer() && Input::Touches().empty() ? Hit(Input::Pointer(), canvas) : nullptr;
    TouchTarget* target = Pressable(hit);
    if (target != hovered.Get()) {
        Tell(hovered, &TouchTarget::OnHover, false);
        hovered = target;
        Tell(hovered, &TouchTarget::OnHover, true);
    }
    if (Input::Wheel() == 0) return;
    Handle<TouchTarget> scrolled;
    for (const Vec2 way : {Vec2{0, 1}, Vec2{1, 0}}) // rows move sideways where nothing goes up and down
        if (!scrolled) scrolled = Nearest(hit, [way](auto& target) { return target.TakesDrag(way); });
    Tell(scrolled, &TouchTarget::OnWheel, Input::Wheel());
}

// The switch that was touched last, unless it lies behind something now.
void Enter() {
    auto* toggle = dynamic_cast<Toggle*>(pressed.target.Get());
    if (toggle && TargetAt(pressed.place) == toggle) RunGuarded("key", [&] { toggle->Click(); });
}

void Route() {
    std::erase_if(fingers, [](auto& finger) { return finger->over; });
    for (std::size_t i = 0; i < fingers.size(); i++) { // whose end came while the game slept
        const auto finger = fingers[i];
        const Touch* touch = Input::FindTouch(finger->touch.finger);
        if (!touch || touch->phase == TouchPhase::Began) Release(*finger, false, {});
    }
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == TouchPhase::Began) Press(touch);
        for (std::size_t i = 0; i < fingers.size(); i++) {
            std::shared_ptr<Finger> finger = fingers[i]; // listeners may cancel all touches
            if (finger->touch.finger != touch.finger || touch.phase == TouchPhase::Began) continue;
            if (finger->canvas) Follow(*finger, touch);
            if (touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Canceled) continue;
            Release(*finger, touch.phase == TouchPhase::Ended, touch.position);
        }
    }
    Hover();
    if (!Input::Keys().empty()) Taps::ForgetLast();
    for (const KeyPress& press : Input::Keys()) {
        if (press.repeated || InputField::Focused()) continue;
        if (press.key == Key::Back) backPressed.Raise();
        if (press.key == Key::Enter) Enter();
    }
}

const bool registered = (World::AddStep(Phase::Events, "touches", Route),
                         World::AddStep(Phase::Events, "prices", DeliberateClick::LookAtAll), true);

}

Object* ObjectAt(Vec2 pixels) {
    Canvas* canvas = nullptr;
    return Hit(pixels, canvas);
}

TouchTarget* TargetAt(Vec2 pixels) {
    TouchTarget* target = Pressable(ObjectAt(pixels));
    return target && IsInteractable(&target->Owner()) ? target : nullptr;
}

bool BeganOnInterface(int finger) {
    return std::any_of(fingers.begin(), fingers.end(), [&](auto& f) { return f->touch.finger == finger; });
}

}

}
