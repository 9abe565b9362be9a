// A button that can be pressed does something that is seen, and no layout rule is broken where it leads.
// Each is tried in turn, those first that have been tried least.
#include "engine/base/Text.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "server/net/DirectServers.h"
#include "server/store/Route.h"
#include "tools/stage/Hands.h"
#include "tools/stage/LayoutRules.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

// How each text and picture on the screen looks, by NumberOf.
using Look = std::map<std::uint64_t, std::string>;

std::string Describe(const Seen& seen) {
    constexpr float kStep = 4; // canvas units: smaller movements don't count
    const auto rounded = [](float place) { return std::lround(place / kStep); };
    std::string content;
    if (seen.text)
        content = seen.text->Shown();
    else if (seen.image)
        content = seen.image->SpriteName();
    const Rect& place = seen.place;
    return Concat(content, ' ', rounded(place.x), ' ', rounded(place.y), ' ', rounded(place.width), ' ',
                  rounded(place.height), ' ', std::lround(seen.alpha * 10));
}

Look LookNow() {
    Look look;
    for (const Seen& seen : LookAtScreen()) look[NumberOf(seen.graphic->Owner())] = Describe(seen);
    return look;
}

std::set<std::uint64_t> Changed(const Look& before, const Look& now) {
    std::vector<std::pair<std::uint64_t, std::string>> onlyInOne;
    std::ranges::set_symmetric_difference(before, now, std::back_inserter(onlyInOne));
    std::set<std::uint64_t> changed;
    for (const auto& [number, look] : onlyInOne) changed.insert(number);
    return changed;
}

// A control that goes away takes no more touches.
bool IsReached(const SeenControl& control) {
    const TouchTarget* target = control.target.Get();
    const auto* button = dynamic_cast<const Control*>(target);
    if (!target || (button && !button->IsInteractable())) return false;
    return CanvasInput::TargetAt(control.pixels) == target;
}

// ---- only within Suppose: these touch, and let time pass

constexpr float kBetweenLooks = 0.1f; // seconds

// Watches what changes by itself. `look`: the screen before, and then afterwards.
std::set<std::uint64_t> FindRestless(Look& look) {
    constexpr float kWatch = 1.2f; // seconds
    std::set<std::uint64_t> restless;
    for (float time = 0; time < kWatch; time += kBetweenLooks) {
        Go(kBetweenLooks);
        Look now = LookNow();
        restless.merge(Changed(look, now));
        look = std::move(now);
    }
    // What has gone by itself may come back by a touch, and that counts.
    std::erase_if(restless, [&](std::uint64_t id) { return !look.contains(id); });
    return restless;
}

// Whether that changes anything on the screen that doesn't change by itself.
bool TapAndWatch(const SeenControl& control) {
    constexpr float kPatience = 3; // seconds
    Look before = LookNow();
    const std::set<std::uint64_t> restless = FindRestless(before);
    if (!IsReached(control)) return true; // it has gone meanwhile, so nobody can touch it
    Tap(control.pixels);
    for (float time = 0; time < kPatience; time += kBetweenLooks) {
        for (std::uint64_t id : Changed(before, LookNow()))
            if (!restless.contains(id)) return true;
        Go(kBetweenLooks);
    }
    return false;
}

bool HasFrameOrTick(const Object& control) {
    for (const Image* image : control.AllInChildren<Image>(false))
        if (image->SpriteName() == "select" || image->SpriteName() == "check-on") return true;
    return false;
}

// Of several controls with one name, such as the rows of a list, the chosen one may only answer then.
bool AnswersOnceAnotherIsChosen(const SeenControl& control, const std::vector<SeenControl>& all) {
    const auto isOther = [&](const SeenControl& other) {
        return other.name == control.name && other.target != control.target && IsReached(other);
    };
    const auto other = std::ranges::find_if(all, isOther);
    if (other == all.end()) return false;
    Tap(other->pixels);
    Go(1);
    return TapAndWatch(control);
}

// Whether it belongs to a field, such as the button of a search: a second one may have the same result.
bool IsOfField(const SeenControl& control) {
    const Object* row = control.target ? control.target->Owner().Parent() : nullptr;
    return row && row->GetInChildren<InputField>(false);
}

// What is wrong after a touch, a line for each fault.
std::string FindFaults(const SeenControl& control, const std::vector<SeenControl>& all) {
    constexpr float kNotice = 3; // seconds in which an earlier notice may still be seen
    Go(kNotice);
    bool hasServerAnswered = false;
    const Connection answers =
        server::DirectServers::answered.Add([&](const server::Route&, EErrorCode status) {
            if (status == EErrorCode::None) hasServerAnswered = true;
        });
    if (!TapAndWatch(control)) {
        if (!control.target) return ""; // it has gone
        const bool isFine = HasFrameOrTick(control.target->Owner()) ||
                            AnswersOnceAnotherIsChosen(control, all) ||
                            (hasServerAnswered && IsOfField(control));
        return isFine ? "" : "changes nothing that can be seen";
    }
    if (!ComeToRest()) return "";
    std::string faults;
    for (const std::string& fault : LayoutFaults()) faults += "leads to this: " + fault + '\n';
    return faults;
}

// Whether a player would expect it to react: a control with a sound, but no tab that is open already.
bool ShouldAnswer(const SeenControl& control) {
    const auto* button = dynamic_cast<const Control*>(control.target.Get());
    if (!button || button->sound.empty()) return false;
    const auto* toggle = dynamic_cast<const Toggle*>(button);
    return !toggle || !toggle->IsOn() || !toggle->Owner().GetInParents<ToggleGroup>();
}

class LitButtonsAnswer final : public Expectation {
    void AtRest() override {
        const std::vector<SeenControl> all = SeenControls();
        const SeenControl* next = nullptr;
        for (const SeenControl& control : all)
            if (ShouldAnswer(control) && (!next || tried[control.name] < tried[next->name])) next = &control;
        if (!next) return;
        tried[next->name]++;
        const std::string faults = Suppose([&] { return FindFaults(*next, all); });
        for (std::string_view fault : Split(faults, "\n"))
            if (!fault.empty()) Tell("a touch of ", next->name, ' ', fault);
    }

    std::map<std::string, int> tried; // how often, by name
};

}

EXPECTATION(LitButtonsAnswer)
