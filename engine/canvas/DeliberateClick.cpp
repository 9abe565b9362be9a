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
constexpr double kAimed = 0.3;     // who comes from elsewhere; nothing if it only changed or was covered
constexpr double kTappingOn = 4;   // who taps in the same place already, where nothing can be asked
constexpr double kUnasked = 1.2;   // whom it surprises
constexpr double kOffered = 4;     // who may still mean what lies behind an offer: it asks
constexpr double kReaction = 0.45; // to a tap that was only felt
constexpr double kDoubleClick = 0.45;

std::vector<DeliberateClick*> all;

}

double DeliberateClick::Now() { return Clock::RealTime(); }

void DeliberateClick::OnEnable() {
    all.push_back(this);
    seenAt = kNever;
    isSeen = false;
}
void DeliberateClick::OnDisable() { std::erase(all, this); }

void DeliberateClick::LookAtAll() {
    constexpr double kEach = 0.1; // seconds
    for (DeliberateClick* click : all)
        if (Now() - click->lookedAt >= kEach) click->Look();
}

void DeliberateClick::Look() {
    constexpr double kRuns = 1.5;  // seconds between the changes of a number that runs
    constexpr int kFirst = 2;      // of its changes, which may still be those of a price
    constexpr double kBlink = 0.5; // seconds out of sight, while an answer is awaited
    const double now = lookedAt = Now();
    const bool wasKnown = seenAt != kNever;
    const bool stays = std::exchange(isSeen, IsInReach()); // since the last look, however long that frame was
    if (!isSeen) return;
    NoteRest();
    const bool wasSeen = now - std::exchange(seenAt, now) < kBlink || stays;
    std::string read = Reading();
    if (wasSeen && read == says) return;
    changes = wasSeen && now - changedAt < kRuns ? changes + 1 : 1;
    changedAt = now;
    says = std::move(read);
    if (wasSeen && changes > kFirst) return;
    constexpr double kAnswer = 1; // seconds, for what a touch changes
    since = now;
    isKnown = wasKnown;
    const auto* surprise = Owner().GetInParents<ComesUnasked>();
    isOffered = surprise && surprise->IsEnabled();
    isUnasked = wasSeen ? now - CanvasInput::LastDeed() > kAnswer : isOffered;
}

// Whoever taps on a control that rests may not look when it reacts again.
void DeliberateClick::NoteRest() {
    constexpr double kRest = 0.5; // seconds; less, while an answer is awaited
    const Control* control = Owner().rect->control;
    if (control && !control->Reacts()) {
        if (!restsSince) restsSince = Now();
        return;
    }
    const auto rested = std::exchange(restsSince, {});
    if (!rested || Now() - *rested < kRest) return;
    since = Now();
    isKnown = true;
    isUnasked = isOffered = false;
}

DeliberateClick::Tap DeliberateClick::Judge(Vec3 place, double there, double here) {
    touched = Owner().ToLocal(place);
    Look();
    if (!isNeeded) return Tap::Meant;
    const double now = Now(), seen = now - since;
    if (!isSeen || now - acceptedAt < kDoubleClick) return Tap::Felt;
    if (doubt && acceptedAt >= here) return Tap::Doubted;
    const bool isSecond = refusedAt >= since && now - refusedAt >= kReaction;
    if (there < since && waitsForPause) return Tap::Felt;
    if (there < since) return seen >= kTappingOn ? Tap::Meant : isSecond && doubt ? Tap::Doubted : Tap::Felt;
    if (!isSecond && seen < (isUnasked ? kUnasked : isKnown ? 0 : kAimed)) return Tap::Felt;
    return isOffered && doubt && seen < kOffered ? Tap::Doubted : Tap::Meant;
}

bool DeliberateClick::IsInReach() const {
    const Canvas* canvas = Owner().rect ? Owner().rect->FindCanvas() : nullptr;
    if (!canvas) return false;
    const auto corners = Owner().rect->WorldCorners();
    const Rect screen{0, 0, float(Screen::Width()), float(Screen::Height())};
    const std::array places{Lerp(corners[0], corners[2], 0.5f), Owner().ToWorld(touched),
                            Lerp(corners[0], corners[2], 0.2f), Lerp(corners[0], corners[2], 0.8f)};
    return std::ranges::any_of(places, [&](Vec3 place) {
        const Vec2 pixels = canvas->ToScreen(place);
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
