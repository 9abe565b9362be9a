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

class WaysOut final : public Expectation {
    using Touches = std::vector<const SeenControl*>; // one after another

    void AtRest() override {
        const Layers layers = SeenLayers();
        const WindowBase* front = UIManager::Instance().Front();
        if (!front || !layers.back().starts_with(NameOf(front->WindowId()))) return; // something lies over it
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
        std::vector<std::pair<std::string, std::string>> outcomes; // with the way's name first
        outcomes.emplace_back("the back key", OutcomeOf(layers, GoBack));
        if (layers.size() > 1)
            outcomes.emplace_back("a touch beside it", OutcomeOf(layers, [] { Tap({2, 2}); }));
        for (const SeenControl& control : seen)
            if (control.name.ends_with("/close") || control.name.ends_with("/back"))
                outcomes.emplace_back(control.name, OutcomeOf(layers, [&] { Tap(control.pixels); }));
        std::erase_if(outcomes, [](const auto& way) { return way.second.empty(); });
        for (const auto& [way, outcome] : outcomes) {
            const auto& [firstWay, firstOutcome] = outcomes.front();
            if (outcome == firstOutcome || AreChanging(layers)) continue; // then it hangs on the moment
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
        const auto outcomeOf = [&](const Touches& touches, const SeenControl& tab) {
            return OutcomeOf(layers, [&] {
                for (const SeenControl* control : touches) {
                    Tap(control->pixels);
                    ComeToRest();
                }
                Tap(tab.pixels);
            });
        };
        const Touches change = FindPair(done, seen);
        Touches changeAndDone = change;
        changeAndDone.push_back(&done);
        for (const SeenControl& tab : seen) {
            if (tab.name.find("/dock/shelf/tabs/") == std::string::npos) continue;
            const std::string without = outcomeOf(change, tab), with = outcomeOf(changeAndDone, tab);
            if (with.empty() || without.empty()) continue; // the tab that is open already
            if (with != without)
                Tell(Told(layers), ": ", tab.name, " loses what ", done.name,
                     " keeps: ", Difference(without, with));
            return;
        }
    }

    // Two controls with the same name, such as two balls of a row, as near to "done" as there are any.
    // Touching both puts one in the other's place. Empty when all names differ.
    static Touches FindPair(const SeenControl& done, const std::vector<SeenControl>& seen) {
        Touches nearest;
        std::ptrdiff_t mostShared = 0; // letters at the beginning of its name and of that of "done"
        for (auto first = seen.begin(); first != seen.end(); ++first) {
            const auto second = std::ranges::find(first + 1, seen.end(), first->name, &SeenControl::name);
            const auto shared = std::ranges::mismatch(first->name, done.name).in1 - first->name.begin();
            if (second == seen.end() || first->window != done.window || shared <= mostShared) continue;
            nearest = {&*first, &*second};
            mostShared = shared;
        }
        return nearest;
    }

    // Offers come by themselves, and only to a hand that isn't busy. So they may differ by way.
    static void RemoveOffers(Layers& layers) {
        for (const auto* mark : UIManager::Instance().Owner().AllInChildren<ComesUnasked>(false))
            if (const auto* window = mark->Owner().Get<WindowBase>(); window && mark->IsActive())
                std::erase(layers, NameOf(window->WindowId()));
    }

    // What is on the screen then, and what lasts. Empty if it doesn't lead out of the window. Without a deed,
    // that tells whether the window goes by itself.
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

EXPECTATION(WaysOut)
