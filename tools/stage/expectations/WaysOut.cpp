#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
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

        std::map<std::string, std::string> kept; // by the first way that does
        const auto take = [&](const std::string& way, const std::function<void()>& leave) {
            const auto told = Suppose([&] {
                leave();
                ComeToRest();
                const Layers now = SeenLayers();
                const bool hasLeft = std::ranges::find(now, layers.back()) == now.end();
                return hasLeft ? Told(now) + '\n' + StageServers::Kept() : "";
            });
            if (told && !told->empty()) kept.emplace(*told, way);
        };
        take("the back key", GoBack);
        if (layers.size() > 1) take("a touch beside it", [] { Tap({2, 2}); });
        for (const SeenControl& control : seen)
            if (IsWayOut(control.name)) take(control.name, [&] { Tap(control.pixels); });
        if (kept.size() < 2) return;
        const auto& [one, way] = *kept.begin();
        const auto& [other, otherWay] = *std::next(kept.begin());
        Tell(Told(layers), ": ", way, " and ", otherWay, " don't do the same: ", Difference(one, other));
    }

    static bool IsWayOut(std::string_view name) {
        return name.ends_with("/close") || name.ends_with("/back");
    }

    static std::string Difference(const std::string& one, const std::string& other) {
        const auto lines = Split(one, "\n"), others = Split(other, "\n");
        for (std::size_t i = 0; i < std::min(lines.size(), others.size()); i++)
            if (lines[i] != others[i]) return Concat(lines[i], " or ", others[i]);
        return "more or less";
    }

    std::set<std::string> known;
};

}

EXPECTATION(WaysOut)
