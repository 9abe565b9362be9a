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

#include <set>

using namespace engine;
using namespace game;

namespace {

// What can be seen, by object.
using Look = std::map<std::uint64_t, std::string>;
Look Remember() {
    Look look;
    for (const Seen& seen : LookAtScreen()) {
        constexpr float kStep = 4; // canvas units: smaller movements don't count
        const auto rounded = [](float place) { return std::lround(place / kStep); };
        const Rect& place = seen.place;
        const EntityId id = seen.graphic->Owner().Id();
        look[std::uint64_t(id.slot) << 32 | id.generation] =
            Concat(seen.text    ? seen.text->Shown()
                   : seen.image ? seen.image->SpriteName()
                                : "",
                   ' ', rounded(place.x), ' ', rounded(place.y), ' ', rounded(place.width), ' ',
                   rounded(place.height), ' ', std::lround(seen.alpha * 10));
    }
    return look;
}
std::set<std::uint64_t> Changed(const Look& before, const Look& now) {
    std::set<std::uint64_t> changed;
    for (const auto& [id, how] : before)
        if (const auto found = now.find(id); found == now.end() || found->second != how) changed.insert(id);
    for (const auto& [id, how] : now)
        if (!before.contains(id)) changed.insert(id);
    return changed;
}

// What leaves takes no more touches.
bool IsReached(const SeenControl& control) {
    const auto* lit = dynamic_cast<const Control*>(control.target.Get());
    return (!lit || lit->IsInteractable()) && control.target &&
           CanvasInput::TargetAt(control.pixels) == control.target.Get();
}

// Whether a touch changes what wouldn't change by itself.
bool Answers(const SeenControl& control) {
    constexpr float kStep = 0.1f, kWatch = 1.2f, kPatience = 3;
    Look before = Remember();
    std::set<std::uint64_t> restless;
    for (float time = 0; time < kWatch; time += kStep) {
        Go(kStep);
        Look now = Remember();
        restless.merge(Changed(before, now));
        before = std::move(now);
    }
    std::erase_if(restless, [&](std::uint64_t id) { return !before.contains(id); }); // it may be called back
    if (!IsReached(control)) return true;                                            // it has gone meanwhile
    Tap(control.pixels);
    for (float time = 0; time < kPatience; time += kStep) {
        for (std::uint64_t id : Changed(before, Remember()))
            if (!restless.contains(id)) return true;
        Go(kStep);
    }
    return false;
}

// One of several that is chosen already: it has a frame or a tick, or answers once another one is.
bool IsChosen(const SeenControl& control, const std::vector<SeenControl>& all) {
    for (const Image* image : control.target->Owner().AllInChildren<Image>(false))
        if (image->SpriteName() == "select" || image->SpriteName() == "check-on") return true;
    for (const SeenControl& other : all)
        if (other.name == control.name && other.target != control.target && IsReached(other)) {
            Tap(other.pixels);
            Go(1);
            return Answers(control);
        }
    return false;
}

// What is written beside it may have been looked for already, with the same result.
bool IsOfField(const SeenControl& control) {
    const Object* row = control.target ? control.target->Owner().Parent() : nullptr;
    return row && row->GetInChildren<InputField>(false);
}

// A button that can be pressed does something that is seen, and what it brings is in its place.
class LitButtonsAnswer final : public Expectation {
    void AtRest() override {
        const std::vector<SeenControl> all = SeenControls();
        const SeenControl* next = nullptr;
        for (const SeenControl& control : all) {
            const auto* lit = dynamic_cast<const Control*>(control.target.Get());
            const auto* toggle = dynamic_cast<const Toggle*>(lit);
            const bool staysOn = toggle && toggle->IsOn() && toggle->Owner().GetInParents<ToggleGroup>();
            if (lit && !lit->sound.empty() && !staysOn && (!next || tried[control.name] < tried[next->name]))
                next = &control;
        }
        if (!next) return;
        tried[next->name]++;
        const auto told = Suppose([&]() -> std::string {
            constexpr float kNotice = 3; // that may still be seen
            Go(kNotice);
            bool isAnswered = false;
            const Connection answers = server::DirectServers::answered.Add(
                [&](const server::Route&, EErrorCode status) { isAnswered |= status == EErrorCode::None; });
            if (!Answers(*next))
                return IsChosen(*next, all) || (isAnswered && IsOfField(*next))
                           ? ""
                           : "changes nothing that can be seen";
            if (!ComeToRest()) return "";
            std::string all;
            for (const std::string& fault : LayoutFaults()) all += "leads to this: " + fault + '\n';
            return all;
        });
        for (std::string_view fault : Split(told.value_or(""), "\n"))
            if (!fault.empty()) Tell("a touch of ", next->name, ' ', fault);
    }

    std::map<std::string, int> tried;
};

}

EXPECTATION(LitButtonsAnswer)
