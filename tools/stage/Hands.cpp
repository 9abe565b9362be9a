/*
 * Turns the state of the interface into things to find and touch, and feeds touches back into the
 * game as input. The lookups walk the object tree and ask the canvas what lies topmost at a pixel;
 * the pixels they yield are what the touches take. Time passes only through Go, so each press,
 * move and release is followed by frames in which the game can react to it. ComeToRest compares
 * where everything drawn stands from step to step, and remembers in a shared set which pictures to
 * disregard, for later calls too.
 */
#include "tools/stage/Hands.h"

#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/net/DirectTransport.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/scene/World.h"
#include "engine/tween/Ease.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"

#include <set>

using namespace engine;
using namespace game;

// ---- what is there

std::string NameOf(const Object& object) {
    const auto* window = object.GetInParents<WindowBase>();
    std::string path;
    // Built from the inside out: "/close" first, then "/sheet/close". It stops below the window's
    // own object, or at the root if there is no window. An object without a name is told by its
    // place among its siblings.
    for (const Object* part = &object; part && (!window || part != &window->Owner()); part = part->Parent())
        path = Concat('/', part->name.empty() ? std::to_string(part->SiblingIndex()) : part->name, path);
    return Concat(window ? window->Type().name : "", ' ', path);
}

std::uint64_t NumberOf(const Object& object) {
    // The slot fills the upper 32 bits and the generation the lower ones: slot 3 with generation 2
    // gives 3 * 2^32 + 2.
    return std::uint64_t(object.Id().slot) << 32 | object.Id().generation;
}

Vec3 MiddleOf(const Object& object) {
    const auto corners = object.rect->WorldCorners();
    // Corners 0 and 2 lie opposite each other, so this holds for a turned rectangle as well.
    return Lerp(corners[0], corners[2], 0.5f);
}

Vec2 ScreenSize() { return {float(Screen::Width()), float(Screen::Height())}; }

bool IsInside(const Object& inner, const Object& outer) {
    const Object* at = &inner;
    while (at && at != &outer) at = at->Parent();
    return at != nullptr;
}

bool IsTouchable(const Object& control) {
    // The topmost object may be a part of the control, such as its label, which is why being
    // inside is enough. The control needs a rect and a canvas.
    const Object* touched = CanvasInput::ObjectAt(control.rect->FindCanvas()->ToScreen(MiddleOf(control)));
    return touched && IsInside(*touched, control);
}

bool LeadsOut(const TouchTarget& target) {
    const auto* button = dynamic_cast<const Button*>(&target);
    return button && (button->sound == "close" || button->sound == "back");
}

WindowBase* FrontWindow(EWindow id) {
    WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id && front->IsInteractable() ? front : nullptr;
}

const Object& NeedFront(EWindow id) {
    if (const WindowBase* window = FrontWindow(id)) return window->Owner();
    throw Fault(Concat(NameOf(id), " isn't in front"));
}

bool IsInFront(EWindow id) {
    const WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id;
}

bool IsPage(EWindow id) {
    const WindowBase* page = UIManager::Instance().GetTop();
    return page && page->WindowId() == id;
}

Object& PartOf(const Object& whole, std::string_view name) {
    if (Object* part = whole.FindDeep(name)) return *part;
    throw Fault(Concat(whole.name, " has no ", name));
}

Object& PartOf(EWindow inFront, std::string_view name) { return PartOf(NeedFront(inFront), name); }

Object& ChildOf(const Object& whole, int place) {
    const auto& children = whole.Children();
    // Of four children, -1 becomes 3, while -5 becomes -1 and ends in the Fault, which tells the
    // place as it was asked for.
    const int index = place < 0 ? int(children.size()) + place : place;
    if (index < 0 || index >= int(children.size())) throw Fault(Concat(whole.name, " has no part ", place));
    return *children[std::size_t(index)];
}

std::vector<SeenControl> SeenControls() {
    std::vector<SeenControl> seen;
    for (TouchTarget* target : AllInInterface<TouchTarget>())
        if (const std::optional<Vec2> pixels = WhereReached(*target))
            seen.push_back(
                {*target, *pixels, target->Owner().GetInParents<WindowBase>(), NameOf(target->Owner())});
    return seen;
}

std::optional<Vec2> WhereReached(const TouchTarget& target) {
    if (!target.IsActive() || !target.TakesPress() || !target.Reacts()) return {};
    const Vec2 screen = ScreenSize();
    const Canvas& canvas = *target.Owner().rect->FindCanvas();
    const auto corners = target.Owner().rect->WorldCorners();
    // These are shares of the diagonal. On a control of 100 by 50 pixels they lie 50, 20 and 80
    // across and 25, 10 and 40 along its height; the first that reaches the target wins.
    for (float part : {0.5f, 0.2f, 0.8f}) { // something may lie over its middle
        const Vec2 pixels = canvas.ToScreen(Lerp(corners[0], corners[2], part));
        const bool isOnScreen = pixels.x >= 0 && pixels.y >= 0 && pixels.x < screen.x && pixels.y < screen.y;
        if (isOnScreen && CanvasInput::TargetAt(pixels) == &target) return pixels;
    }
    return {};
}

// ---- time goes on

void Go(float seconds) {
    // Rounded to whole frames: 0.05 seconds are 3 frames, 0.25 are 15, and Go(0) is still one.
    for (long left = std::max(1L, std::lround(seconds / kFrameSeconds)); left > 0; left--) {
        Input::NextFrame();
        World::RunFrame(kFrameSeconds, false);
    }
}

namespace {

// Where something that is drawn has its middle. Things that pulse keep that.
struct Place {
    Vec2 middle;    // in pixels
    bool isPicture; // rather than a text or a control
};
using Places = std::map<std::uint64_t, Place>; // by NumberOf

// An object with a control counts as no picture even if it draws one, so its movement keeps
// ComeToRest waiting.
Places FindPlaces() {
    Places places;
    for (const Canvas* canvas : Canvas::All())
        for (const RectTransform* rect : canvas->Owner().AllInChildren<RectTransform>(false))
            if (rect->control || rect->graphic)
                places[NumberOf(rect->Owner())] = {canvas->ToScreen(MiddleOf(rect->Owner())),
                                                   !rect->control && !dynamic_cast<Text*>(rect->graphic)};
    return places;
}

// Pictures that never stop moving, such as a light that turns, by NumberOf. ComeToRest learns them.
std::set<std::uint64_t> restless;

// What has moved, come or gone, but for what is restless.
Places Moved(const Places& before, const Places& now) {
    // Measured from one step to the next: on a screen 1080 pixels high, less than 10.8 pixels a
    // step counts as still.
    const float slack = 0.01f * float(Screen::Height()); // some things bob up and down
    Places moved;
    for (const auto& [number, place] : now) {
        const auto old = before.find(number);
        const bool hasStayed = old != before.end() && (old->second.middle - place.middle).Length() < slack;
        if (!hasStayed) moved.emplace(number, place);
    }
    // What is gone keeps its old place here, so that it is still known whether it was a picture.
    for (const auto& [number, place] : before)
        if (!now.contains(number)) moved.emplace(number, place);
    std::erase_if(moved, [](const auto& each) { return restless.contains(each.first); });
    return moved;
}

// A window opens or closes, an answer is awaited, or something comes or goes.
bool IsBusy() {
    const UIManager& ui = UIManager::Instance();
    const WindowBase* front = ui.Front();
    if (!front || !front->IsShown() || !front->IsInteractable() || ui.loadingShow()) return true;
    if (DirectTransport::IsAnswering()) return true;
    // Endless transitions don't count, or a window with one would stay busy for good.
    return std::ranges::any_of(AllInInterface<MonoTransition>(), [](const MonoTransition* transition) {
        return transition->IsPlaying() && !transition->IsEndless();
    });
}

}

// Patience is counted in game time, and a second of stillness takes four steps, so a patience of
// 0.75 or less can't succeed.
bool ComeToRest(float patienceSeconds) {
    constexpr float kStep = 0.25f, kStill = 1, kEndless = 3; // seconds
    float allStill = 0, controlsStill = 0;                   // for how many seconds
    Places before = FindPlaces();
    for (float time = 0; time < patienceSeconds; time += kStep) {
        Go(kStep);
        Places now = FindPlaces();
        const Places moved = Moved(before, now);
        before = std::move(now);
        const auto isPicture = [](const auto& each) { return each.second.isPicture; };
        const bool areControlsStill = !IsBusy() && std::ranges::all_of(moved, isPicture);
        controlsStill = areControlsStill ? controlsStill + kStep : 0;
        // Reached at the 13th quiet step, after 3.25 seconds. This step still counts as moving, so
        // a picture that turns all the time lets the call succeed after 4.25 seconds at the
        // earliest.
        if (controlsStill > kEndless) // then pictures that still move will never stop
            for (const auto& [number, place] : moved) restless.insert(number);
        allStill = areControlsStill && moved.empty() ? allStill + kStep : 0;
        if (allStill >= kStill) return true;
    }
    return false;
}

// ---- touches

void Tap(Vec2 pixels) {
    constexpr float kHeld = 0.05f; // seconds
    Input::Press(0, pixels);
    Go(kHeld);
    Input::Release(0, pixels);
    // One more frame, in which the game can act on the release.
    Go(0);
}

void Drag(Vec2 from, Vec2 to) {
    constexpr int kFrames = 10;
    constexpr float kStill = 0.2f; // seconds; without them, a list would roll on
    Input::Press(0, from);
    for (int frame = 1; frame <= kFrames; frame++) {
        Go(0);
        Input::Move(0, Lerp(from, to, float(frame) / kFrames));
    }
    Go(kStill);
    Input::Release(0, to);
    Go(0);
}

void ScrollTo(const Object& object) {
    const auto* list = object.GetInParents<ScrollView>();
    const Vec3 wanted = MiddleOf(object);
    if (!list || list->Owner().rect->Contains(wanted)) return;
    const Canvas& canvas = *list->Owner().rect->FindCanvas();
    const Vec3 from = MiddleOf(list->Owner());
    // The content follows the finger, so the drag mirrors the distance: an object 300 below the
    // list's middle is brought there by a drag to 300 above it.
    Drag(canvas.ToScreen(from), canvas.ToScreen(from + from - wanted));
}

void GoBack() {
    Input::PressKey({Key::Back});
    Go(0);
}

// ---- touches as people do them

static constexpr float kTremor = 1.5f; // pixels

void Hand::Tap(Vec2 pixels) {
    constexpr float kBeside = 3; // pixels
    const Vec2 place = Beside(pixels, kBeside);
    // Equal ends tell Way that this is a tap: five steps that only tremble, without slant.
    Follow(Way(place, place), 0);
}

void Hand::Drag(Vec2 from, Vec2 to, float restSeconds) {
    constexpr float kBeside = 8; // pixels
    Follow(Way(Beside(from, kBeside), to), restSeconds);
}

void Hand::Follow(const std::vector<Vec2>& way, float restSeconds) {
    Input::Press(0, way.front()); // a way has one place at least
    for (const Vec2 place : way) {
        Go(0);
        Input::Move(0, place);
    }
    for (float time = 0; time < restSeconds; time += kFrameSeconds) {
        Go(0);
        // It trembles around the last place rather than from the previous one, so the finger
        // doesn't drift while it rests.
        Input::Move(0, Beside(way.back(), kTremor));
    }
    Go(0);
    Input::Release(0, way.back());
    Go(0);
}

std::vector<Vec2> Hand::Way(Vec2 from, Vec2 to) {
    constexpr int kLeast = 5, kMost = 30; // frames
    const bool isTap = from == to;
    // The remainder is 0 to 25, which gives 5 to 30 steps.
    const int steps = isTap ? kLeast : kLeast + int(random() % unsigned(kMost - kLeast + 1));
    const Vec2 way = to - from;
    // At right angles to the way and as long as it, so slant works as a share: for 400 pixels
    // straight up or down, 0.15 ends at most 60 to the side.
    const Vec2 aside{-way.y, way.x};
    const Vec2 end = to + aside * Within(slant);
    std::vector<Vec2> places{from};
    for (int step = 1; step <= steps; step++) {
        // Slow at both ends and fastest halfway, where the part is 0.5.
        const float part = Apply(Ease::InOutSine, float(step) / float(steps));
        places.push_back(Beside(Lerp(from, end, part), kTremor));
    }
    return places;
}
