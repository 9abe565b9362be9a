#include "engine/canvas/DeliberateClick.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Lasting.h"
#include "tools/stage/expectations/Layers.h"

#include <set>

using namespace engine;
using namespace game;

namespace {

// Every way out of a window does the same: its own buttons, the back key, a touch beside it.
class WaysOut final : public Expectation {
    void AtRest() override {
        const Layers layers = SeenLayers();
        const WindowBase* front = UIManager::Instance().Front();
        if (!layers.back().starts_with(NameOf(front->WindowId()))) return; // something lies over it
        const std::vector<SeenControl> seen = SeenControls();
        std::string screen = Told(layers);
        for (const SeenControl& control : seen) screen += control.name;
        if (!known.insert(screen).second) return;
        if (!OutcomeOf(layers, [] {}).empty()) return; // it leaves by itself

        std::map<std::string, std::string> ways = {{"the back key", OutcomeOf(layers, GoBack)}}; // outcomes
        if (layers.size() > 1) ways.emplace("a touch beside it", OutcomeOf(layers, [] { Tap({2, 2}); }));
        for (const SeenControl& control : seen)
            if (control.name.ends_with("/close") || control.name.ends_with("/back"))
                ways.emplace(control.name, OutcomeOf(layers, [&] { Tap(control.pixels); }));
        std::erase_if(ways, [](auto& way) { return way.second.empty(); });
        for (const auto& [way, outcome] : ways)
            if (outcome != ways.begin()->second && !AreChanging(layers))
                return Tell(Told(layers), ": ", ways.begin()->first, " and ", way,
                            " don't do the same: ", Difference(ways.begin()->second, outcome));
        for (const SeenControl& control : seen)
            if (control.name.ends_with("/done")) CheckDone(layers, control);
    }

    // Whoever goes on without it keeps what was done: here, one of several was put in another's place.
    void CheckDone(const Layers& layers, const SeenControl& done) {
        const std::vector<SeenControl> seen = SeenControls();
        const auto nearness = [&](const SeenControl& control) {
            const bool isOneOfMany = control.window == done.window &&
                                     std::ranges::count(seen, control.name, &SeenControl::name) > 1;
            return isOneOfMany ? std::ranges::mismatch(control.name, done.name).in1 - control.name.begin()
                               : 0;
        };
        const auto first = std::ranges::max_element(seen, {}, nearness);
        const auto change = [&] {
            if (nearness(*first) == 0) return;
            const auto other =
                std::find_if(first + 1, seen.end(), [&](auto& c) { return c.name == first->name; });
            Tap(first->pixels);
            ComeToRest();
            Tap(other->pixels);
            ComeToRest();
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
            if (with.empty() || without.empty()) continue; // it is there already
            if (with != without)
                Tell(Told(layers), ": ", tab.name, " loses what ", done.name,
                     " keeps: ", Difference(without, with));
            return;
        }
    }

    // They come by themselves, and not to a hand that is still busy.
    static void RemoveOffers(Layers& layers) {
        for (const auto* mark : UIManager::Instance().Owner().AllInChildren<ComesUnasked>(false))
            if (const auto* window = mark->Owner().Get<WindowBase>(); window && mark->IsActive())
                std::erase(layers, NameOf(window->WindowId()));
    }

    // What is there then, and what the server has stored. Empty if it doesn't lead out.
    static std::string OutcomeOf(const Layers& layers, const std::function<void()>& leave) {
        const auto told = Suppose([&] {
            leave();
            ComeToRest();
            Layers now = SeenLayers();
            const bool hasLeft = std::ranges::find(now, layers.back()) == now.end();
            RemoveOffers(now);
            return hasLeft ? Told(now) + '\n' + Lasting() : "";
        });
        return told.value_or("");
    }

    std::set<std::string> known;
};

}

EXPECTATION(WaysOut)
