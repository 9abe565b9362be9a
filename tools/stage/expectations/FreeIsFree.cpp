// A button that says it's free costs nothing, also after another one that says so was taken.
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

// A text must equal one of the localized terms in full; one that merely contains such a term
// doesn't count.
bool IsFree(const TouchTarget& control) {
    static constexpr const char* kTerms[] = {"free_open", "free_spin", "free_challenge", "free_enter",
                                             "limited_pack_free"};
    for (const Text* text : control.Owner().AllInChildren<Text>(false))
        for (const char* term : kTerms)
            if (text->Shown() == LocalizeKey::Get(term)) return true;
    return false;
}

// Touches one of the controls that say they're free. Empty if all is well.
std::string FindFault(const SeenControl& control, const std::vector<SeenControl>& allFree) {
    constexpr float kPatience = 5; // seconds
    const auto before = StageServers::Running()->Balance();
    Tap(control.pixels);
    Go(kPatience);
    const auto after = StageServers::Running()->Balance();
    // Without both balances the cost can't be judged, and only the other controls are checked. A
    // drop in either currency is enough: 500 coins that become 450 are a fault even if cash has
    // risen.
    if (before && after && (after->coins < before->coins || after->cash < before->cash))
        return "says that it's free, and costs something: ";
    const auto isNoLongerFree = [&](const SeenControl& other) {
        if (!other.target || !other.target->IsActive() || other.target == control.target) return false;
        // A control that is gone, inactive or without texts proves nothing; only one that now says
        // something else counts.
        const bool saysSomething = !other.target->Owner().AllInChildren<Text>(false).empty();
        return saysSomething && !IsFree(*other.target);
    };
    const bool hasEndedAnother = std::ranges::any_of(allFree, isNoLongerFree);
    return hasEndedAnother ? "says that it's free, and no longer is once another one was taken: " : "";
}

class FreeIsFree final : public Expectation {
    void AtRest() override {
        if (!StageServers::Running()) return;
        std::vector<SeenControl> free = SeenControls();
        std::erase_if(free, [](auto& control) { return !IsFree(*control.target); });
        for (const SeenControl& control : free) {
            // The number of free controls is part of the key: a button tried among three is tried
            // again when two are left.
            if (!BeginTry(Concat(control.name, ' ', free.size()))) continue; // again with more or fewer
            // The touch is only supposed, so the player's money and the free offers are still
            // there for later tries.
            const std::string fault = Suppose([&] { return FindFault(control, free); });
            if (!fault.empty()) Tell(fault, control.name);
            // Those already tried are skipped above, so the next rest gets to the next control.
            return; // one at a time
        }
    }
};

}

EXPECTATION(FreeIsFree)
