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
    restsSince = kNever; // for ever so far: once it can be pressed, it has just appeared
}
void DeliberateClick::OnDisable() { std::erase(all, this); }
void DeliberateClick::OnFocus(bool focused) {
    if (focused) focusedAt = Clock::RealTime();
}

void DeliberateClick::NoteAll() {
    constexpr double kSecondsBetween = 0.1;
    static double notedAt = 0;
    if (Clock::RealTime() - notedAt < kSecondsBetween) return;
    notedAt = Clock::RealTime();
    for (DeliberateClick* click : all) click->Note();
}

void DeliberateClick::Note() {
    constexpr double kAnswer = 0.5; // seconds; the control may rest while an answer is awaited
    const double now = Clock::RealTime();
    const bool isInReach = IsInReach();
    const Control* control = Owner().rect ? Owner().rect->control : nullptr;
    const bool reacts = !control || control->Reacts();
    if (isInReach && reacts) {
        const bool isBack = restsSince && now - *restsSince >= kAnswer;
        restsSince.reset();
        NoteReading(Reading(), isBack);
    } else {
        if (!restsSince) restsSince = now;
        if (isInReach) says = Reading();
    }
}

// `isBack`: it couldn't be pressed for a while, so the player has to find it anew, whatever it says.
void DeliberateClick::NoteReading(std::string reading, bool isBack) {
    constexpr double kRunning = 1.5; // seconds, at most, between the changes of a number that runs
    if (!isBack && reading == says) return;
    const double now = Clock::RealTime();
    // Such as the time that an offer still lasts, which doesn't make it new.
    const bool isRunning = now - changedAt < kRunning;
    if (isBack || !isRunning) {
        since = now;
        isKnown = !says.empty();
    }
    says = std::move(reading);
    changedAt = now;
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
    const auto isPartOfNumber = [](char c) { return c >= '+' && c <= ':'; }; // 0 to 9 and + , - . / :
    for (const Text* text : Owner().Parent()->AllInChildren<Text>(false))
        std::ranges::remove_copy_if(text->Shown(), std::back_inserter(reading), isPartOfNumber);
    return reading;
}

}
