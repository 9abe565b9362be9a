#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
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

        std::map<std::string, std::string> ways = {{"the back key", OutcomeOf(layers, GoBack)}}; // by outcome
        if (layers.size() > 1) ways.emplace("a touch beside it", OutcomeOf(layers, [] { Tap({2, 2}); }));
        for (const SeenControl& control : seen)
            if (control.name.ends_with("/close") || control.name.ends_with("/back"))
                ways.emplace(control.name, OutcomeOf(layers, [&] { Tap(control.pixels); }));
        std::erase_if(ways, [](auto& way) { return way.second.empty(); });
        for (const auto& [way, outcome] : ways)
            if (outcome != ways.begin()->second)
                return Tell(Told(layers), ": ", ways.begin()->first, " and ", way,
                            " don't do the same: ", Difference(ways.begin()->second, outcome));
        for (const SeenControl& control : seen)
            if (control.name.ends_with("/done")) CheckDone(layers, control);
    }

    // Whoever goes on without it keeps what was done.
    void CheckDone(const Layers& layers, const SeenControl& done) {
        for (const SeenControl& tab : SeenControls()) {
            if (tab.name.find("/dock/shelf/tabs/") == std::string::npos) continue;
            const std::string without = OutcomeOf(layers, [&] { Tap(tab.pixels); });
            const std::string with = OutcomeOf(layers, [&] {
                Tap(done.pixels);
                ComeToRest();
                Tap(tab.pixels);
            });
            if (!with.empty() && !without.empty() && with != without)
                return Tell(Told(layers), ": ", tab.name, " loses what ", done.name,
                            " keeps: ", Difference(without, with));
        }
    }

    // What is there then, and what the server has stored. Empty if it doesn't lead out.
    static std::string OutcomeOf(const Layers& layers, const std::function<void()>& leave) {
        const auto told = Suppose([&] {
            leave();
            ComeToRest();
            const Layers now = SeenLayers();
            const bool hasLeft = std::ranges::find(now, layers.back()) == now.end();
            return hasLeft ? Told(now) + '\n' + StageServers::Kept() : "";
        });
        return told.value_or("");
    }

    static std::string Difference(const std::string& one, const std::string& other) {
        constexpr std::size_t kBefore = 30, kLength = 80;
        const auto at = std::size_t(std::ranges::mismatch(one, other).in1 - one.begin());
        const std::size_t from = at - std::min(at, kBefore);
        return Concat(one.substr(from, kLength), " or ", other.substr(from, kLength));
    }

    std::set<std::string> known;
};

}

EXPECTATION(WaysOut)
