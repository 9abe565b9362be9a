#include "engine/canvas/Taps.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/platform/Input.h"

namespace engine::Taps {

namespace {

// All in seconds.
constexpr double kSeen = 0.3;        // to see what has come where one looks
constexpr double kNoticed = 1.2;     // to notice what has come by itself
constexpr double kSettled = 4;       // by then, everybody knows what is there, also who holds a finger on it
constexpr double kDoubleClick = 0.4; // between its presses
constexpr double kNextRow = 0.6;     // from a click to one for whoever takes the place of its row
constexpr double kReaction = 0.45;   // to answer what a tap has done, or what has come
constexpr double kPause = 0.9;       // who stops for so long has looked
constexpr double kLongPause = 2;     // and now knows what the last tap has done
constexpr double kFetched = 0.1;     // by then, the touch that fetches a window has also reached it

// The last touch, and the last click.
struct {
    Handle<Canvas> canvas;
    Vec2 place;
    double at = 0;
    double runBegan = 0;  // of the touches there that have followed each other without a pause
    double stayBegan = 0; // the same, without a long pause
    double clickedAt = DeliberateClick::kNever;
    std::string clicked; // the last control there, by its path, since lists may make their rows anew
} last;

struct Change { // a part has moved, or become something else
    Handle<Object> part;
    double at;
};
std::vector<Change> changes; // of the last kSettled

// The object itself, or anything that it is part of.
double ChangedAt(const Object& object) {
    double at = DeliberateClick::kNever;
    for (const Object* part = &object; part; part = part->Parent())
        for (const Change& change : changes)
            if (change.part.Get() == part) at = std::max(at, change.at);
    return at;
}

std::string PathOf(const Object* object) {
    std::string names;
    for (; object; object = object->Parent()) names += object->name + '/';
    return names;
}

// Null unless a click there costs something, or can't be taken back.
DeliberateClick* Costly(const TouchTarget* target) {
    DeliberateClick* click = target ? IfActive(target->Owner().Get<DeliberateClick>()) : nullptr;
    return click && click->isNeeded ? click : nullptr;
}

// Makes this touch the last one. Tells where the one before was, if that is the same place.
std::optional<Vec2> NoteTouch(Canvas& canvas, const Touch& touch) {
    constexpr float kSamePlace = 130; // canvas units
    const double now = touch.since;
    const Vec2 before = last.place;
    const bool isSamePlace =
        last.canvas.Get() == &canvas && (touch.position - before).Length() < kSamePlace * canvas.Scale();
    const double pause = isSamePlace ? now - last.at : kLongPause + 1;
    if (pause > kPause) last.runBegan = now;
    if (pause > kLongPause) last.stayBegan = now;
    last.canvas = canvas;
    last.at = now;
    last.place = touch.position;
    return isSamePlace ? std::optional(before) : std::nullopt;
}

// ---- The rules: the first one that fits says what a tap does. `now`: when the finger came down.

// An earlier tap did nothing, and the player has had the time to notice that.
bool IsAgain(const DeliberateClick& click, double now) {
    return click.feltAt >= click.Since() && now - click.feltAt >= kReaction;
}

// Who was tapping there before the control came, or said what it says, may still mean what was there.
Tap JudgeTappingOn(const DeliberateClick& click, double now) {
    if (click.waitsForPause) return Tap::Felt; // it undoes or confirms what such taps began
    if (now - click.Since() >= kSettled) return Tap::Meant;
    // Once he has felt that nothing happens, the next tap is worth a question.
    return click.doubt && IsAgain(click, now) ? Tap::Doubted : Tap::Felt;
}

Tap JudgeFirst(const DeliberateClick& click, double now) {
    const double shownFor = now - click.Since();
    const auto* surprise = click.Owner().GetInParents<ComesUnasked>();
    if (surprise && surprise->IsEnabled()) {
        // Where an offer comes by itself, even the first tap may be meant for what was there.
        if (shownFor < kNoticed && !IsAgain(click, now)) return Tap::Felt;
        return shownFor < kSettled && click.doubt ? Tap::Doubted : Tap::Meant;
    }
    // Nobody can have read it yet, unless the player has himself changed what a known control says.
    return !click.IsKnown() && shownFor < kSeen && !IsAgain(click, now) ? Tap::Felt : Tap::Meant;
}

Tap JudgeCostly(const DeliberateClick& click, double now) {
    // A double click pays once.
    if (now - click.clickedAt < kReaction) return Tap::Felt;
    // Who has just paid there may only be tapping on; and of some, only the edge has ever been in sight.
    const bool isDoubtful = click.clickedAt >= last.stayBegan || !click.IsRead();
    if (click.doubt && isDoubtful) return Tap::Doubted;
    const bool isTappingOn = IsTappingOn() && last.runBegan < click.Since();
    return isTappingOn ? JudgeTappingOn(click, now) : JudgeFirst(click, now);
}

// The second tap of a double click means what the first one clicked, not what has taken its place.
bool IsForWhatWasThere(const TouchTarget& pressed, double now) {
    const bool isNextRow = ChangedAt(pressed.Owner()) > last.clickedAt;
    const bool isOther = isNextRow || PathOf(&pressed.Owner()) != last.clicked;
    return isOther && now - last.clickedAt < (isNextRow ? kNextRow : kDoubleClick);
}

}

// Goes by when the finger came down, not by the present time: a slow frame only tells of it at its end.
Tap Judge(Canvas& canvas, const Touch& began, const Object& hit, const TouchTarget* pressed) {
    const double now = began.since;
    const std::optional<Vec2> placeBefore = NoteTouch(canvas, began); // first, as the rules go by `last`

    // A list glides there, or its rows have just moved up: the finger came for what was there before.
    if (now - ChangedAt(hit) < kSeen) return Tap::Stops;
    if (DeliberateClick* click = Costly(pressed)) {
        click->Note();
        const Tap tap = JudgeCostly(*click, now);
        const bool isFirstFelt = tap == Tap::Felt && click->feltAt < click->Since();
        if (isFirstFelt) click->feltAt = now; // see IsAgain
        return tap;
    }
    const bool isSameTarget = pressed && placeBefore && CanvasInput::TargetAt(*placeBefore) == pressed;
    if (isSameTarget && IsForWhatWasThere(*pressed, now)) return Tap::Felt;
    // All other controls only lead on, and react at once.
    return Tap::Meant;
}

bool MayClick(const TouchTarget& target, double since) {
    // Something else has come under the finger.
    if (ChangedAt(target.Owner()) >= since) return false;
    // This touch has only fetched the window from behind others.
    const auto* guard = target.Owner().Get<DeliberateClick>();
    if (guard && guard->ignoresFetching && since <= guard->FocusedAt() + kFetched) return false;
    // Two fingers pay once.
    const DeliberateClick* click = Costly(&target);
    return !click || click->clickedAt < since;
}

void NoteClick(const TouchTarget& target, double since) {
    last.clickedAt = since;
    last.clicked = PathOf(&target.Owner());
    // What was paid is seen only now, however long the finger was down.
    if (auto* click = target.Owner().Get<DeliberateClick>()) click->clickedAt = Clock::RealTime();
}

void NoteChange(Object& part) {
    const double now = Clock::RealTime();
    std::erase_if(changes, [now](const Change& change) { return now - change.at > kSettled; });
    changes.push_back({part, now});
}

void ForgetLast() { last = {}; }
bool IsTappingOn() { return last.runBegan < last.at; }

// Who taps on, where he has closed something, is busy for longer.
bool IsNoticed(double since) {
    const double now = Clock::RealTime();
    const bool isBusy = IsTappingOn() && now - last.at < kReaction;
    return now - since >= (isBusy ? kNoticed : kReaction);
}

}
