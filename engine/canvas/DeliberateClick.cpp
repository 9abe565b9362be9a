#include "engine/canvas/DeliberateClick.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Screen.h"

namespace engine {

REGISTER_COMPONENT(ComesUnasked)
REGISTER_COMPONENT(DeliberateClick)
DEFINE_FIELDS(DeliberateClick, waitsForPause)

namespace {

// Seconds that a player needs to see what is there, before a tap can be meant for it.
constexpr double kAimed = 0.3;     // who comes from elsewhere, and hasn't seen it before
constexpr double kSurprised = 1.2; // whom it comes to unasked
constexpr double kSettled = 4;     // who was about to do something else
constexpr double kReaction = 0.45; // to a tap; a second one sooner is part of a double click

std::vector<DeliberateClick*> all;

double Now() { return Clock::RealTime(); }

}

void DeliberateClick::OnEnable() {
    all.push_back(this);
    says.clear();
    restsSince = kNever;
}
void DeliberateClick::OnDisable() { std::erase(all, this); }

void DeliberateClick::LookAtAll() {
    constexpr double kEach = 0.1; // seconds
    static double lookedAt = 0;
    if (Now() - lookedAt < kEach) return;
    lookedAt = Now();
    for (DeliberateClick* click : all) click->Look();
}

void DeliberateClick::Look() {
    constexpr double kAnswer = 0.5; // seconds; it may rest while one is awaited
    constexpr double kRuns = 1.5;   // between the changes of a number that runs
    const double now = Now();
    const bool isInReach = IsInReach();
    const Control* control = Owner().rect ? Owner().rect->control : nullptr;
    if (!isInReach || (control && !control->Reacts())) {
        if (!restsSince) restsSince = now;
        if (isInReach) says = Reading();
        return;
    }
    const auto rested = std::exchange(restsSince, {});
    const bool isBack = rested && now - *rested >= kAnswer;
    std::string read = Reading();
    if (!isBack && read == says) return;
    const bool wasKnown = !std::exchange(says, std::move(read)).empty();
    const bool runs = now - std::exchange(changedAt, now) < kRuns;
    if (runs && !isBack) return;
    since = now;
    isKnown = wasKnown;
    const auto* surprise = Owner().GetInParents<ComesUnasked>();
    isOffered = surprise && surprise->IsEnabled();
}

DeliberateClick::Tap DeliberateClick::Judge(double there, double here) {
    Look();
    if (!isNeeded) return Tap::Meant;
    const double now = Now(), seen = now - since;
    if (now - acceptedAt < kReaction) return Tap::Felt;
    if (doubt && acceptedAt >= here) return Tap::Doubted;
    if (doubt && restsSince && says != Reading()) return Tap::Doubted; // only its edge has ever been seen
    const bool tapsOn = there < since;
    if (tapsOn && waitsForPause) return Tap::Felt;
    const bool isSecond = feltAt >= since && now - feltAt >= kReaction;
    if (!isSecond && seen < (tapsOn ? kSettled : isOffered ? kSurprised : isKnown ? 0 : kAimed)) {
        if (feltAt < since) feltAt = now;
        return Tap::Felt;
    }
    if (seen >= kSettled || (!tapsOn && !isOffered)) return Tap::Meant;
    return doubt ? Tap::Doubted : tapsOn ? Tap::Felt : Tap::Meant;
}

void DeliberateClick::Accept() { acceptedAt = Now(); }

bool DeliberateClick::IsInReach() const {
    const RectTransform* rect = Owner().rect;
    const Canvas* canvas = rect ? rect->FindCanvas() : nullptr;
    if (!canvas) return false;
    const auto corners = rect->WorldCorners();
    const Rect screen{0, 0, float(Screen::Width()), float(Screen::Height())};
    return std::ranges::any_of(std::array{0.5f, 0.4f, 0.6f}, [&](float part) { // a list may show half of it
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
    for (const Text* text : Owner().Parent()->AllInChildren<Text>(false))
        std::ranges::copy_if(text->Shown(), std::back_inserter(reading),
                             [](char c) { return c < '+' || c > ':'; }); // no numbers
    return reading;
}

}
