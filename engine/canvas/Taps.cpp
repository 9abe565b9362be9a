#include "engine/canvas/Taps.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"

namespace engine {

REGISTER_COMPONENT(ComesUnasked)
REGISTER_COMPONENT(DeliberateClick)
DEFINE_FIELDS(DeliberateClick, isNeeded, waitsForPause)

namespace Taps {

namespace {

// In seconds.
constexpr double kSeen = 0.3;        // to see what has come where one looks
constexpr double kNoticed = 1.2;     // to notice what has come by itself
constexpr double kSettled = 4;       // by then, everybody knows what is there
constexpr double kDoubleClick = 0.4; // between its presses
constexpr double kNextRow = 0.6;     // from a click to one for whoever takes the place of its row
constexpr double kReaction = 0.45;   // from a tap to one that answers what it has done
constexpr double kPause = 0.9;       // who stops for so long has looked
constexpr double kLongPause = 2;     // and now knows what the last tap has done
constexpr double kFetched = 0.1;     // by then, the touch that fetches a window has also reached it

// The last touch; since when touches follow each other in its place, without a pause and without a long one;
// and the last click there.
struct {
    Handle<Canvas> canvas;
    Vec2 place;
    double at = 0, tapsSince = 0, staysSince = 0, clickedAt = DeliberateClick::kNever;
    std::string clicked; // by its names, since lists may make their rows anew
} last;

// What has become something else, and when.
std::vector<std::pair<Handle<Object>, double>> changes;

double ChangedAt(const Object& object) {
    double at = DeliberateClick::kNever;
    for (const Object* part = &object; part; part = part->Parent())
        for (const auto& [changed, when] : changes)
            if (changed.Get() == part) at = std::max(at, when);
    return at;
}

std::string NamesOf(const Object* object) {
    std::string names;
    for (; object; object = object->Parent()) names += object->name + '/';
    return names;
}

DeliberateClick* Costly(const TouchTarget* target) {
    auto* click = target ? target->Owner().Get<DeliberateClick>() : nullptr;
    return click && click->IsActive() && click->isNeeded ? click : nullptr;
}

// ---- The rules: the first one that fits says what a tap does.

// On a control that costs something, or that can't be taken back.
Tap JudgeCostly(DeliberateClick& click) {
    click.Look();
    const double now = last.at, seen = now - click.since;
    const bool asks = bool(click.doubt), tapsOn = IsTappingOn() && last.tapsSince < click.since;
    const auto* surprise = click.Owner().GetInParents<ComesUnasked>();
    const bool isOffered = surprise && surprise->IsEnabled();
    const bool isAgain = click.feltAt >= click.since && now - click.feltAt >= kReaction;

    // A double click pays once.
    if (now - click.heardAt < kReaction) return Tap::Felt;
    // Who has just paid there may only be tapping on.
    if (asks && click.heardAt >= last.staysSince) return Tap::Doubted;
    // Only its edge has ever been in sight.
    if (asks && !click.IsRead()) return Tap::Doubted;
    // It undoes or confirms what taps in its place have begun: none of those counts, however many follow.
    if (tapsOn && click.waitsForPause) return Tap::Felt;
    // Who was tapping there before it came, or said what it says, may still mean what was there. Once he has
    // felt that nothing happens, the next tap is worth a question.
    if (tapsOn && seen < kSettled) return asks && isAgain ? Tap::Doubted : Tap::Felt;
    // To whom an offer comes by itself, the same may happen with the first tap.
    if (isOffered && seen < kNoticed && !isAgain) return Tap::Felt;
    if (isOffered && seen < kSettled && asks) return Tap::Doubted;
    // Nobody can have read it yet; but who knows the control has changed what it says himself.
    if (!click.isKnown && seen < kSeen && !isAgain) return Tap::Felt;
    return Tap::Meant;
}

}

// By when the finger came down, which a slow frame only tells at its end.
Tap Judge(Canvas& canvas, const Touch& began, const Object& hit, const TouchTarget* pressed) {
    constexpr float kSamePlace = 130; // canvas units
    const double now = began.since;
    const Vec2 place = began.position;
    const bool isThere =
        last.canvas.Get() == &canvas && (place - last.place).Length() < kSamePlace * canvas.Scale();
    const double pause = isThere ? now - last.at : kLongPause + 1;
    if (pause > kPause) last.tapsSince = now;
    if (pause > kLongPause) last.staysSince = now;
    last.canvas = canvas;
    last.at = now;
    const Vec2 before = std::exchange(last.place, place);

    // A list glides there, or its rows have just moved up: the finger came for what was there before.
    if (now - ChangedAt(hit) < kSeen) return Tap::Stops;
    if (DeliberateClick* click = Costly(pressed)) {
        const Tap tap = JudgeCostly(*click);
        if (tap == Tap::Felt && click->feltAt < click->since) click->feltAt = now;
        return tap;
    }
    // The second tap of a double click means what the first one touched, not what has taken its place.
    if (pressed && isThere && CanvasInput::TargetAt(before) == pressed) {
        const bool isNextRow = ChangedAt(pressed->Owner()) > last.clickedAt;
        const bool isOther = isNextRow || NamesOf(&pressed->Owner()) != last.clicked;
        if (isOther && now - last.clickedAt < (isNextRow ? kNextRow : kDoubleClick)) return Tap::Felt;
    }
    // All other controls only lead on, and react at once.
    return Tap::Meant;
}

bool MayClick(const TouchTarget& target, double since) {
    // Something else has come under the finger.
    if (ChangedAt(target.Owner()) >= since) return false;
    const auto* guard = target.Owner().Get<DeliberateClick>();
    if (guard && guard->ignoresFetching && since <= guard->focusedAt + kFetched) return false;
    // Two fingers pay once.
    const DeliberateClick* click = Costly(&target);
    return !click || click->heardAt < since;
}

void Hear(const TouchTarget& target, double since) {
    last.clickedAt = since;
    last.clicked = NamesOf(&target.Owner());
    if (auto* click = target.Owner().Get<DeliberateClick>()) click->heardAt = Clock::RealTime();
}

void Change(Object& part) {
    const double now = Clock::RealTime();
    std::erase_if(changes, [now](const auto& change) { return now - change.second > kSettled; });
    changes.emplace_back(part, now);
}

void LookUp() { last = {}; }
bool IsTappingOn() { return last.tapsSince < last.at; }

// Who taps on, where he has closed something, is busy for longer.
bool IsNoticed(double since) {
    const double now = Clock::RealTime();
    return now - since >= (IsTappingOn() && now - last.at < kReaction ? kNoticed : kReaction);
}

}

// ---- since when a control says what it says

static std::vector<DeliberateClick*> all;

void DeliberateClick::OnEnable() {
    all.push_back(this);
    says.clear();
    restsSince = kNever;
}
void DeliberateClick::OnDisable() { std::erase(all, this); }
void DeliberateClick::OnFocus(bool focused) {
    if (focused) focusedAt = Clock::RealTime();
}

void DeliberateClick::LookAtAll() {
    constexpr double kEach = 0.1; // seconds
    static double lookedAt = 0;
    if (Clock::RealTime() - lookedAt < kEach) return;
    lookedAt = Clock::RealTime();
    for (DeliberateClick* click : all) click->Look();
}

void DeliberateClick::Look() {
    constexpr double kAnswer = 0.5; // seconds; it may rest while one is awaited
    constexpr double kRuns = 1.5;   // between the changes of a number that runs
    const double now = Clock::RealTime();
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
}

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
