#include "engine/canvas/DeliberateClick.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Screen.h"

namespace engine {

REGISTER_COMPONENT(ComesUnasked)
REGISTER_COMPONENT(DeliberateClick)
DEFINE_FIELDS(DeliberateClick, isNeeded, waitsForPause)

static std::vector<DeliberateClick*> all;

void DeliberateClick::OnEnable() {
    all.push_back(this);
    says.clear();
    restsSince = kNever; // so that the first look finds that it has just appeared
}
void DeliberateClick::OnDisable() { std::erase(all, this); }
void DeliberateClick::OnFocus(bool focused) {
    if (focused) focusedAt = Clock::RealTime();
}

void DeliberateClick::LookAtAll() {
    constexpr double kSecondsBetweenLooks = 0.1;
    static double lookedAt = 0;
    if (Clock::RealTime() - lookedAt < kSecondsBetweenLooks) return;
    lookedAt = Clock::RealTime();
    for (DeliberateClick* click : all) click->Look();
}

void DeliberateClick::Look() {
    constexpr double kAnswer = 0.5;  // seconds; the control may rest while an answer is awaited
    constexpr double kRunning = 1.5; // seconds, at most, between the changes of a number that runs
    const double now = Clock::RealTime();
    const bool isInReach = IsInReach();
    const Control* control = Owner().rect ? Owner().rect->control : nullptr;
    const bool reacts = !control || control->Reacts();
    if (!isInReach || !reacts) {
        if (!restsSince) restsSince = now;
        if (isInReach) says = Reading();
        return;
    }
    const bool isBack = restsSince && now - *restsSince >= kAnswer;
    restsSince.reset();
    std::string reading = Reading();
    if (!isBack && reading == says) return;
    const bool saidOther = !says.empty();
    const bool isRunning = now - changedAt < kRunning;
    says = std::move(reading);
    changedAt = now;
    if (isRunning && !isBack) return;
    since = now;
    isKnown = saidOther;
}

// Whether a touch on its middle, or a little beside it, would hit it: a list may show half of it.
bool DeliberateClick::IsInReach() const {
    const RectTransform* rect = Owner().rect;
    const Canvas* canvas = rect ? rect->FindCanvas() : nullptr;
    if (!canvas) return false;
    const auto corners = rect->WorldCorners();
    const Rect screen{0, 0, float(Screen::Width()), float(Screen::Height())};
    return std::ranges::any_of(std::array{0.5f, 0.4f, 0.6f}, [&](float part) {
        const Vec2 pixels = canvas->ToScreen(Lerp(corners[0], corners[2], part));
        const TouchTarget* target = screen.Contains(pixels) ? CanvasInput::TargetAt(pixels) : nullptr;
        return target && &target->Owner() == &Owner();
    });
}

// What stands on the control, and the words beside it, which may name what it sells. Its own picture only
// shows whether it is pressed.
std::string DeliberateClick::Reading() const {
    std::string reading;
    for (const Text* text : Owner().AllInChildren<Text>(false)) reading += text->Shown() + '\n';
    for (const Image* image : Owner().AllInChildren<Image>(false))
        if (&image->Owner() != &Owner()) reading += image->SpriteName() + '\n';
    if (!Owner().Parent()) return reading;
    const auto isPartOfNumber = [](char c) { return c >= '+' && c <= ':'; }; // also of a time
    for (const Text* text : Owner().Parent()->AllInChildren<Text>(false))
        std::ranges::remove_copy_if(text->Shown(), std::back_inserter(reading), isPartOfNumber);
    return reading;
}

}
