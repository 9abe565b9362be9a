#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Layers.h"

#include <set>

namespace {

// The back key ends or answers what lies in front, and changes nothing behind it.
class BackKey final : public Expectation {
    void AtRest() override {
        const Layers before = SeenLayers();
        if (before.size() < 2 || !known.insert(before).second) return;
        const auto after = Outcome([] { GoBack(); });
        if (after && !Leaves(before, *after) && !IsAnswer(before.back(), *after) &&
            faulty.insert(before.back()).second)
            Tell("the back key leads from ", Told(before), " to ", *after);
    }

    static std::optional<std::string> Outcome(const std::function<void()>& act) {
        return Suppose([&] {
            act();
            ComeToRest();
            return Told(SeenLayers());
        });
    }

    // Whether a touch on what lies in front leads there, too.
    static bool IsAnswer(const std::string& front, const std::string& after) {
        const game::WindowBase* window = game::UIManager::Instance().Front();
        const bool isWindow = front == NameOf(window->WindowId());
        return std::ranges::any_of(SeenControls(), [&](const SeenControl& control) {
            const bool isPart = isWindow ? control.window == window
                                         : control.name.find("Interface/" + front) != std::string::npos;
            return isPart && Outcome([&] { Tap(control.pixels); }) == after;
        });
    }

    // What lies behind the one in front. Something else may follow that.
    static bool Leaves(const Layers& before, const std::string& after) {
        const Layers behind(before.begin(), before.end() - 1);
        if (after == Told(before) || after == Told(behind)) return true;
        return after.starts_with(Told(behind) + ", ") && !after.ends_with(", " + before.back());
    }

    std::set<Layers> known;
    std::set<std::string> faulty; // in front
};

}

EXPECTATION(BackKey)
