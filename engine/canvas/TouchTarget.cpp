#include "engine/canvas/TouchTarget.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Taps.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Input.h"
#include "engine/scene/World.h"

namespace engine {

REGISTER_COMPONENT(TouchArea)
DEFINE_FIELDS(TouchArea, takesDrag, sideways)

namespace CanvasInput {

Event<const TouchTarget&> clicking;
Event<> backPressed;

namespace {

// Canvas units. Fingers that move less still tap, and those that move more than a stroke surely don't.
constexpr float kDragStart = 20, kStroke = 40;

// ---- what lies there

struct Hit {
    Object* object = nullptr; // the topmost touchable one; null if there is none
    Canvas* canvas = nullptr;
};

Object* HitBelow(const RectTransform& rect, Vec3 place) {
    const CanvasGroup* group = IfActive(rect.group);
    const Mask* mask = IfActive(rect.mask);
    const Graphic* graphic = IfActive(rect.graphic);
    if (group && !group->blocksTouches) return nullptr;
    const bool contains = (mask || graphic) && rect.Contains(place);
    if (mask && !contains) return nullptr;
    const auto& children = rect.Owner().Children();
    for (std::size_t i = children.size(); i-- > 0;) // the last one is on top
        if (children[i]->IsActive() && children[i]->rect)
            if (Object* hit = HitBelow(*children[i]->rect, place)) return hit;
    return graphic && graphic->touchable && contains ? &rect.Owner() : nullptr;
}

Hit HitAt(Vec2 pixels) {
    const auto& canvases = Canvas::All();
    for (std::size_t i = canvases.size(); i-- > 0;) { // the last one is on top
        Canvas& canvas = *canvases[i];
        if (Object* object = HitBelow(*canvas.Owner().rect, canvas.FromScreen(pixels)))
            return {object, &canvas};
    }
    return {};
}

// ---- who takes it

// The first active target that `takes` accepts, on the object or above it.
template <class F> TouchTarget* Nearest(const Object* object, F&& takes) {
    for (; object; object = object->Parent())
        for (auto& component : object->Components())
            if (auto* target = dynamic_cast<TouchTarget*>(component.get()))
                if (target->IsActive() && takes(*target)) return target;
    return nullptr;
}

TouchTarget* PressableAt(const Object* hit) {
    return Nearest(hit, [](auto& target) { return target.TakesPress(); });
}

bool IsInDraggable(const Object* object) {
    return Nearest(object, [](auto& target) { return target.TakesDrag({1, 0}) || target.TakesDrag({0, 1}); });
}

// Unless a group above it takes no touches now.
bool IsInteractable(const Object* object) {
    for (; object; object = object->Parent()) {
        const CanvasGroup* group = object->rect ? IfActive(object->rect->group) : nullptr;
        if (group && !group->interactable) return false;
    }
    return true;
}

template <class A> void Tell(const Handle<TouchTarget>& target, void (TouchTarget::*method)(A),
                             const std::type_identity_t<A>& what) {
    if (target) RunGuarded("touch", [&] { (target.Get()->*method)(what); });
}

// ---- fingers

// One that came down on the interface.
struct Finger {
    CanvasTouch touch;
    Handle<Canvas> canvas;
    Handle<Object> hit;         // the object under it, when it came down
    double since = 0;           // when that was
    Handle<TouchTarget> target; // that it taps, until it drags another one
    bool reacts = false; // else the interface takes no touches there now: it only shows that it felt one
    Taps::Tap tap = Taps::Tap::Meant; // what lifting it there does: a click, a question, or nothing
    Handle<TouchTarget> dragged;      // while it is; `course` stays Drags after that
    enum class Course {
        Taps,
        Strays, // in a list: moved too far for a tap, even if the list stood still
        Drags,  // or has dragged
    } course = Course::Taps;
    bool isOver = false; // it was lifted, and stays for the rest of the frame: see BeganOnInterface

    Handle<TouchTarget> Pressed() const { return reacts ? target : nullptr; } // told of press and release
};
// Shared, so that one stays while listeners hear of it, whatever they do to the list.
std::vector<std::shared_ptr<Finger>> fingers;

// What the last finger has pressed, if anything, and where; see ClickLastToggle.
struct {
    Handle<TouchTarget> target;
    Vec2 place;
} lastPress;

bool StopWhatMoves(const Object* hit) {
    bool hasMoved = false;
    Nearest(hit, [&](auto& target) {
        if (target.HaltForTouch()) {
            Taps::NoteChange(target.Owner()); // so that Judge lets the touch press nothing
            hasMoved = true;
        }
        return false; // go on: each of them stops
    });
    return hasMoved;
}

// A touch anywhere else ends typing.
void LeaveField(const Object* hit) {
    InputField* field = InputField::Focused();
    const bool isOnField = field && Nearest(hit, [&](auto& target) { return &target == field; });
    if (field && !isOnField) RunGuarded("touch", [&] { field->EndEdit(); });
}

// What lies there must have stopped before.
void ChooseTarget(Finger& finger, const Touch& touch, const Object& hit, Canvas& canvas) {
    TouchTarget* target = PressableAt(&hit);
    finger.reacts = target && IsInteractable(&target->Owner());
    finger.tap = Taps::Judge(canvas, touch, hit, finger.reacts ? target : nullptr);
    if (finger.tap != Taps::Tap::Stops) finger.target = target;
}

void Press(const Touch& touch) {
    const auto [hit, canvas] = HitAt(touch.position);
    LeaveField(hit);
    lastPress = {{}, touch.position};
    if (!hit) return Taps::ForgetLast();
    const Vec3 place = canvas->FromScreen(touch.position);
    const auto finger = std::make_shared<Finger>(
        Finger{.touch = {.finger = touch.finger, .place = place, .start = place, .scale = canvas->Scale()},
               .canvas = canvas,
               .hit = hit,
               .since = touch.since});
    const bool hasStopped = StopWhatMoves(hit);
    ChooseTarget(*finger, touch, *hit, *canvas);
    lastPress.target = finger->Pressed();
    if (hasStopped) Taps::ForgetLast(); // the next tap is for what has stopped there
    fingers.push_back(finger);
    Tell(finger->Pressed(), &TouchTarget::OnPress, finger->touch);
}

void EndDrag(Finger& finger) {
    const Handle<TouchTarget> dragged = std::exchange(finger.dragged, {});
    Tell(dragged, &TouchTarget::OnDragEnd, finger.touch);
}

void BeginDrag(Finger& finger, TouchTarget& target, Vec2 way) {
    const Handle<TouchTarget> taken = target;
    for (std::size_t i = 0; i < fingers.size(); i++) { // it follows the last finger alone
        const auto other = fingers[i];
        if (other->dragged == taken) EndDrag(*other);
    }
    finger.dragged = taken;
    finger.course = Finger::Course::Drags;
    if (finger.target != taken) {
        Tell(finger.Pressed(), &TouchTarget::OnRelease, finger.touch);
        finger.target.Reset();
    }
    // It takes hold where the way became a drag, which a quick finger has left far behind.
    const float partAtStart = kDragStart / way.Length();
    CanvasTouch begin = finger.touch;
    begin.place = Lerp(begin.start, begin.place, partAtStart);
    begin.moved = {};
    finger.touch.moved = way * (1 - partAtStart);
    Tell(finger.dragged, &TouchTarget::OnDragBegin, begin);
    Tell(finger.dragged, &TouchTarget::OnDrag, finger.touch);
}

// The finger has moved so far that this may be a drag.
void DragIfTaken(Finger& finger, Vec2 way) {
    const bool isStroke = way.Length() > kStroke;
    // Hands may slip on a button, however far. In a list, nobody taps like that.
    if (isStroke && IsInDraggable(finger.hit.Get())) finger.course = Finger::Course::Strays;
    TouchTarget* target = Nearest(finger.hit.Get(), [&](auto& t) { return t.TakesDrag(way); });
    if (!target || !IsInteractable(&target->Owner())) return;
    // A finger that slips on a control still taps it, unless a list already scrolls.
    const TouchTarget* tapped = finger.target.Get();
    const bool maySlip = tapped && tapped != target && !target->Scrolls(way);
    if (isStroke || !maySlip) BeginDrag(finger, *target, way);
}

void Follow(Finger& finger, const Touch& touch) {
    finger.touch.place = finger.canvas->FromScreen(touch.position);
    finger.touch.moved = touch.delta / finger.touch.scale;
    finger.touch.speed = touch.speed / finger.touch.scale;
    if (finger.dragged) {
        if (finger.dragged->IsActive())
            Tell(finger.dragged, &TouchTarget::OnDrag, finger.touch);
        else
            EndDrag(finger); // its page has closed
        return;
    }
    if (finger.course == Finger::Course::Drags) return;
    const Vec2 way = (finger.touch.place - finger.touch.start).XY() * Canvas::kUnitsPerWorld;
    if (way.Length() > kDragStart) DragIfTaken(finger, way);
}

void Click(const Finger& finger, TouchTarget& target) {
    Taps::NoteClick(target, finger.since);
    clicking.Raise(target);
    const auto* deliberate = target.Owner().Get<DeliberateClick>();
    if (finger.tap == Taps::Tap::Doubted && deliberate && deliberate->doubt)
        RunGuarded("touch", deliberate->doubt);
    else
        Tell(finger.target, &TouchTarget::OnClick, finger.touch);
}

// `pixels`: where it was lifted; nothing if it was taken away.
void Release(Finger& finger, std::optional<Vec2> pixels) {
    finger.isOver = true;
    EndDrag(finger);
    const bool isTap = pixels && finger.course == Finger::Course::Taps;
    const Handle<TouchTarget> target = isTap ? PressableAt(HitAt(*pixels).object) : nullptr;
    const bool isOnTarget = target && target == finger.target;
    const bool couldClick = finger.reacts && finger.tap != Taps::Tap::Felt; // when it came down
    const bool isClick = isOnTarget && couldClick && target->Reacts() && IsInteractable(&target->Owner()) &&
                         Taps::MayClick(*target, finger.since);
    if (isClick) Click(finger, *target);
    Tell(finger.Pressed(), &TouchTarget::OnRelease, finger.touch);
    if (isOnTarget && !isClick) Tell(target, &TouchTarget::OnRefuse, finger.touch);
}

void FollowTouches() {
    std::erase_if(fingers, [](auto& finger) { return finger->isOver; });
    for (std::size_t i = 0; i < fingers.size(); i++) {
        const auto finger = fingers[i];
        const Touch* touch = Input::FindTouch(finger->touch.finger);
        // Lifted while the game slept; meanwhile, another touch may have got its number.
        const bool isGone = !touch || touch->phase == TouchPhase::Began;
        if (isGone) Release(*finger, {});
    }
    for (const Touch& touch : Input::Touches()) {
        if (touch.phase == TouchPhase::Began) {
            Press(touch);
            continue;
        }
        for (std::size_t i = 0; i < fingers.size(); i++) {
            const auto finger = fingers[i];
            if (finger->touch.finger != touch.finger) continue;
            if (finger->canvas) Follow(*finger, touch);
            if (touch.phase == TouchPhase::Ended) Release(*finger, touch.position);
            if (touch.phase == TouchPhase::Canceled) Release(*finger, {});
        }
    }
}

// ---- mouse and keys

void FollowMouse() {
    static Handle<TouchTarget> hovered;
    const bool hovers = Input::HasPointer() && Input::Touches().empty();
    const Object* hit = hovers ? HitAt(Input::Pointer()).object : nullptr;
    TouchTarget* target = PressableAt(hit);
    if (target != hovered.Get()) {
        Tell(hovered, &TouchTarget::OnHover, false);
        hovered = target;
        Tell(hovered, &TouchTarget::OnHover, true);
    }
    if (Input::Wheel() == 0) return;
    // Rows move sideways where nothing goes up and down.
    TouchTarget* scrolled = Nearest(hit, [](auto& target) { return target.TakesDrag({0, 1}); });
    if (!scrolled) scrolled = Nearest(hit, [](auto& target) { return target.TakesDrag({1, 0}); });
    Tell(scrolled, &TouchTarget::OnWheel, Input::Wheel());
}

// Clicks the switch that was touched last, unless it lies behind something now.
void ClickLastToggle() {
    auto* toggle = dynamic_cast<Toggle*>(lastPress.target.Get());
    if (toggle && TargetAt(lastPress.place) == toggle) RunGuarded("key", [&] { toggle->Click(); });
}

void FollowKeys() {
    if (!Input::Keys().empty()) Taps::ForgetLast();
    for (const KeyPress& press : Input::Keys()) {
        if (press.repeated || InputField::Focused()) continue;
        if (press.key == Key::Back) backPressed.Raise();
        if (press.key == Key::Enter) ClickLastToggle();
    }
}

const bool handsStep = World::AddStep(Phase::Events, "touches", [] {
    FollowTouches();
    FollowMouse();
    FollowKeys();
});
const bool deliberateStep = World::AddStep(Phase::Events, "prices", DeliberateClick::NoteAll);

}

Object* ObjectAt(Vec2 pixels) { return HitAt(pixels).object; }

TouchTarget* TargetAt(Vec2 pixels) {
    TouchTarget* target = PressableAt(ObjectAt(pixels));
    return target && IsInteractable(&target->Owner()) ? target : nullptr;
}

bool BeganOnInterface(int finger) {
    return std::ranges::any_of(fingers, [&](auto& f) { return f->touch.finger == finger; });
}

}

}
