// What says that it's free costs nothing, and whatever else says so beside it is still free afterwards.
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

bool IsFree(const TouchTarget& control) {
    static constexpr const char* kTerms[] = {"free_open", "free_spin", "free_challenge", "free_enter",
                                             "limited_pack_free"};
    for (const Text* text : control.Owner().AllInChildren<Text>(false))
        for (const char* term : kTerms)
            if (text->Shown() == LocalizeKey::Get(term)) return true;
    return false;
}

std::string FindFault(const SeenControl& control, const std::vector<SeenControl>& beside) {
    constexpr float kPatience = 5;
    const auto before = StageServers::Running()->Balance();
    Tap(control.pixels);
    Go(kPatience);
    const auto after = StageServers::Running()->Balance();
    if (before && after && (after->first < before->first || after->second < before->second))
        return "says that it's free, and costs something: ";
    const auto isNoLongerFree = [&](const SeenControl& other) {
        return other.target && other.target->IsActive() && other.target != control.target &&
               !IsFree(*other.target) && !other.target->Owner().AllInChildren<Text>(false).empty();
    };
    const bool isOnlyOne = std::ranges::any_of(beside, isNoLongerFree);
    return isOnlyOne ? "says that it's free, and no longer is once another one was taken: " : "";
}

class FreeIsFree final : public Expectation {
    void AtRest() override {
        std::vector<SeenControl> free = SeenControls();
        std::erase_if(free, [](auto& control) { return !IsFree(*control.target); });
        for (const SeenControl& control : free) {
            if (!tried.insert(Concat(control.name, ' ', free.size())).second) continue;
            const std::string fault = Suppose([&] { return FindFault(control, free); }).value_or("");
            if (!fault.empty()) Tell(fault, control.name);
            return; // one at a time
        }
    }

    std::set<std::string> tried; // controls, and how many there were
};

}

EXPECTATION(FreeIsFree)
