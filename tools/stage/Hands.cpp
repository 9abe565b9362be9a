#include "tools/stage/Hands.h"

#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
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

std::optional<Vec2> WhereReached(const TouchTarget& target) {
    if (!target.IsActive() || !target.TakesPress() || !target.Reacts()) return {};
    const Canvas& canvas = *target.Owner().rect->FindCanvas();
    const auto corners = target.Owner().rect->WorldCorners();
    // Something may lie over its middle.
    for (float part : {0.5f, 0.2f, 0.8f}) {
        const Vec2 pixels = canvas.ToScreen(Lerp(corners[0], corners[2], part));
        if (pixels.x >= 0 && pixels.y >= 0 && pixels.x < float(Screen::Width()) &&
            pixels.y < float(Screen::Height()) && CanvasInput::TargetAt(pixels) == &target)
            return pixels;
    }
    return {};
}

namespace {

Vec3 MiddleOf(const Object& object) {
    const auto corners = object.rect->WorldCorners();
    return Lerp(corners[0], corners[2], 0.5f);
}

// Where all that is drawn has its middle, which pulsing leaves alone.
struct Place {
    std::uint64_t id;
    Vec2 middle;
    bool isPicture;
};
std::vector<Place> FindPlaces() {
    std::vector<Place> places;
    for (const Canvas* canvas : Canvas::All())
        for (const RectTransform* rect : canvas->Owner().AllInChildren<RectTransform>(false)) {
            if (!rect->control && !rect->graphic) continue;
            const EntityId id = rect->Owner().Id();
            places.push_back({std::uint64_t(id.slot) << 32 | id.generation,
                              canvas->ToScreen(MiddleOf(rect->Owner())),
                              !rect->control && !dynamic_cast<Text*>(rect->graphic)});
        }
    std::ranges::sort(places, {}, &Place::id);
    return places;
}

// What has come, gone or moved.
std::vector<Place> Moved(const std::vector<Place>& before, const std::vector<Place>& now) {
    constexpr float kBob = 0.01f; // of the screen's height
    const auto isSame = [](const Place& one, const Place& other) {
        return (one.middle - other.middle).Length() < kBob * float(Screen::Height());
    };
    std::vector<Place> moved;
    auto old = before.begin();
    for (const Place& place : now) {
        while (old != before.end() && old->id < place.id) moved.push_back(*old++);
        if (old == before.end() || old->id != place.id)
            moved.push_back(place);
        else if (!isSame(*old++, place))
            moved.push_back(place);
    }
    moved.insert(moved.end(), old, before.end());
    return moved;
}

bool IsBusy() {
    const UIManager& ui = UIManager::Instance();
    const WindowBase* front = ui.Front();
    if (!front || !front->IsShown() || !front->IsInteractable() || ui.loadingShow()) return true;
    if (DirectTransport::IsAnswering()) return true;
    for (const Canvas* canvas : Canvas::All())
        for (const auto* transition : canvas->Owner().AllInChildren<MonoTransition>(false))
            if (transition->IsPlaying() && !transition->IsEndless()) return true;
    return false;
}

}

std::string NameOf(const Object& object) {
    const auto* window = object.GetInParents<WindowBase>();
    std::string path;
    for (const Object* part = &object; part && (!window || part != &window->Owner()); part = part->Parent())
        path = Concat('/', part->name.empty() ? std::to_string(part->SiblingIndex()) : part->name, path);
    return Concat(window ? window->Type().name : "", ' ', path);
}

std::vector<SeenControl> SeenControls() {
    std::vector<SeenControl> seen;
    for (const Canvas* canvas : Canvas::All())
        for (TouchTarget* target : canvas->Owner().AllInChildren<TouchTarget>(false)) {
            const std::optional<Vec2> pixels = WhereReached(*target);
            if (!pixels) continue;
            const auto* window = target->Owner().GetInParents<WindowBase>();
            seen.push_back({*target, *pixels, window, NameOf(target->Owner())});
        }
    return seen;
}

void Go(float seconds) {
    constexpr float kFrame = 1 / 60.f;
    for (long left = std::max(1L, std::lround(seconds / kFrame)); left > 0; left--) {
        Input::NextFrame();
        World::RunFrame(kFrame, false);
    }
}

void Tap(Vec2 pixels) {
    constexpr float kHeld = 0.05f;
    Input::Press(0, pixels);
    Go(kHeld);
    Input::Release(0, pixels);
    Go(0);
}

void Drag(Vec2 from, Vec2 to) {
    constexpr int kFrames = 10;
    Input::Press(0, from);
    for (int frame = 1; frame <= kFrames; frame++) {
        Go(0);
        Input::Move(0, Lerp(from, to, float(frame) / kFrames));
    }
    constexpr float kStill = 0.2f; // or a list would roll on
    Go(kStill);
    Input::Release(0, to);
    Go(0);
}

static constexpr float kTremor = 1.5f; // pixels

void Hand::Tap(Vec2 pixels) {
    constexpr float kBeside = 3;
    const Vec2 place = Beside(pixels, kBeside);
    Follow(Way(place, place), 0);
}

void Hand::Drag(Vec2 from, Vec2 to, float rests) {
    constexpr float kBeside = 8;
    Follow(Way(Beside(from, kBeside), to), rests);
}

void Hand::Follow(const std::vector<Vec2>& way, float rests) {
    constexpr float kFrame = 1 / 60.f;
    Input::Press(0, way.front());
    for (const Vec2 place : way) {
        Go(0);
        Input::Move(0, place);
    }
    for (float time = 0; time < rests; time += kFrame) {
        Go(0);
        Input::Move(0, Beside(way.back(), kTremor));
    }
    Go(0);
    Input::Release(0, way.back());
    Go(0);
}

std::vector<Vec2> Hand::Way(Vec2 from, Vec2 to) {
    constexpr int kLeast = 5, kMost = 30;
    const int steps = from == to ? kLeast : kLeast + int(random() % unsigned(kMost - kLeast + 1));
    const Vec2 way = to - from, end = to + Vec2{-way.y, way.x} * Within(slant);
    std::vector<Vec2> places{from};
    for (int step = 1; step <= steps; step++) {
        const float part = Apply(Ease::InOutSine, float(step) / float(steps));
        places.push_back(Beside(Lerp(from, end, part), kTremor));
    }
    return places;
}

void GoBack() {
    Input::PressKey({Key::Back});
    Go(0);
}

void ScrollTo(const Object& object) {
    const auto* list = object.GetInParents<ScrollView>();
    const Vec3 wanted = MiddleOf(object);
    if (!list || list->Owner().rect->Contains(wanted)) return;
    const Canvas& canvas = *list->Owner().rect->FindCanvas();
    const Vec3 from = MiddleOf(list->Owner());
    Drag(canvas.ToScreen(from), canvas.ToScreen(from + from - wanted));
}

bool ComeToRest(float patience) {
    constexpr float kStep = 0.25f, kStill = 1, kEndless = 3; // seconds
    static std::set<std::uint64_t> restless;                 // pictures that always move
    float still = 0, decorated = 0;
    auto before = FindPlaces();
    for (float time = 0; time < patience; time += kStep) {
        Go(kStep);
        auto now = FindPlaces();
        auto moved = Moved(before, now);
        before = std::move(now);
        std::erase_if(moved, [](auto& place) { return restless.contains(place.id); });
        const bool areControlsStill = !IsBusy() && std::ranges::all_of(moved, &Place::isPicture);
        decorated = areControlsStill ? decorated + kStep : 0;
        if (decorated > kEndless)
            for (const Place& place : moved) restless.insert(place.id);
        still = areControlsStill && moved.empty() ? still + kStep : 0;
        if (still >= kStill) return true;
    }
    return false;
}
