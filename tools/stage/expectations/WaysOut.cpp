// Every way out of a window leads to the same: its own buttons, the back key, a touch beside it. In windows
// with a button "done", leaving without it keeps what was done, too.
#include "engine/canvas/DeliberateClick.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Lasting.h"
#include "tools/stage/expectations/Layers.h"

using namespace engine;
using namespace game;

namespace {

class WaysOut final : public Expectation {
    void AtRest() override {
        const Layers layers = SeenLayers();
        const WindowBase* front = UIManager::Instance().Front();           // at rest there always is one
        if (!layers.back().starts_with(NameOf(front->WindowId()))) return; // something lies over it
        const std::vector<SeenControl> seen = SeenControls();
        std::string screen = Told(layers);
        for (const SeenControl& control : seen) screen += control.name;
        if (!BeginTry(screen)) return;
        const bool leavesByItself = !OutcomeOf(layers, [] {}).empty();
        if (leavesByItself || !DoAllWaysTheSame(layers, seen)) return;
        for (const SeenControl& control : seen)
            if (control.name.ends_with("/done")) CheckDone(layers, control, seen);
    }

    // If not, it is told.
    bool DoAllWaysTheSame(const Layers& layers, const std::vector<SeenControl>& seen) const {
        std::map<std::string, std::string> outcomes; // by way
        outcomes.emplace("the back key", OutcomeOf(layers, GoBack));
        if (layers.size() > 1) outcomes.emplace("a touch beside it", OutcomeOf(layers, [] { Tap({2, 2}); }));
        for (const SeenControl& control : seen)
            if (control.name.ends_with("/close") || control.name.ends_with("/back"))
                outcomes.emplace(control.name, OutcomeOf(layers, [&] { Tap(control.pixels); }));
        std::erase_if(outcomes, [](const auto& way) { return way.second.empty(); });
        for (const auto& [way, outcome] : outcomes) {
            const auto& [firstWay, firstOutcome] = *outcomes.begin();
            if (outcome == firstOutcome || AreChanging(layers)) continue;
            Tell(Told(layers), ": ", firstWay, " and ", way,
                 " don't do the same: ", Difference(firstOutcome, outcome));
            return false;
        }
        return true;
    }

    // Changes something in the window, then leaves it by a tab of the dock. A touch of "done" between must
    // make no difference.
    void CheckDone(const Layers& layers, const SeenControl& done,
                   const std::vector<SeenControl>& seen) const {
        const auto pair = FindPair(done, seen);
        const auto change = [&] {
            for (const SeenControl* control : pair) {
                Tap(control->pixels);
                ComeToRest();
            }
        };
        for (const SeenControl& tab : seen) {
            if (tab.name.find("/dock/shelf/tabs/") == std::string::npos) continue;
            const std::string without = OutcomeOf(layers, [&] {
                change();
                Tap(tab.pixels);
            });
            const std::string with = OutcomeOf(layers, [&] {
                change();
                Tap(done.pixels);
                ComeToRest();
                Tap(tab.pixels);
            });
            if (with.empty() || without.empty()) continue; // the tab that is open already
            if (with != without)
                Tell(Told(layers), ": ", tab.name, " loses what ", done.name,
                     " keeps: ", Difference(without, with));
            return;
        }
    }

    // Two controls with the same name, such as two balls of a row, as near to "done" as there are any.
    // Touching both puts one in the other's place. Empty when all names differ.
    static std::vector<const SeenControl*> FindPair(const SeenControl& done,
                                                    const std::vector<SeenControl>& seen) {
        const auto nearness = [&](const SeenControl& control) {
            const bool isOneOfMany = control.window == done.window &&
                                     std::ranges::count(seen, control.name, &SeenControl::name) > 1;
            return isOneOfMany ? std::ranges::mismatch(control.name, done.name).in1 - control.name.begin()
                               : 0;
        };
        const auto first = std::ranges::max_element(seen, {}, nearness); // of equal ones, the first
        if (first == seen.end() || nearness(*first) == 0) return {};
        const auto second = std::ranges::find(first + 1, seen.end(), first->name, &SeenControl::name);
        if (second == seen.end()) return {};
        return {&*first, &*second};
    }

    // Offers come by themselves, and only to a hand that isn't busy. So they may differ by way.
    static void RemoveOffers(Layers& layers) {
        for (const auto* mark : UIManager::Instance().Owner().AllInChildren<ComesUnasked>(false))
            if (const auto* window = mark->Owner().Get<WindowBase>(); window && mark->IsActive())
                std::erase(layers, NameOf(window->WindowId()));
    }

    // What is on the screen then, and what lasts. Empty if it doesn't lead out of the window.
    static std::string OutcomeOf(const Layers& layers, const std::function<void()>& leave) {
        return Suppose([&] {
            leave();
            ComeToRest();
            Layers now = SeenLayers();
            const bool hasLeft = std::ranges::find(now, layers.back()) == now.end();
            RemoveOffers(now);
            return hasLeft ? Told(now) + '\n' + Lasting() : "";
        });
    }
};

}

EXPECTATION(WaysOut)
