// A second tap at once means what the first one did. Where something else has come under the finger
// meanwhile, it changes nothing that lasts.
#include "engine/canvas/Clicks.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Lasting.h"

#include <ranges>
#include <set>

using namespace engine;
using namespace game;

namespace {

// With what it says in one line, but for numbers.
std::string Reading(const TouchTarget& target) {
    std::string reading = NameOf(target.Owner());
    for (const Text* text : target.Owner().AllInChildren<Text>(false)) reading += ' ' + text->Shown();
    std::erase_if(reading, [](char c) { return c == '\n' || (c >= '0' && c <= '9'); });
    return reading;
}

bool ShowsGains() {
    const UIManager& ui = UIManager::Instance();
    const EFront front = ui.InFront();
    return front == EFront::Reward ||
           (front == EFront::Popup && Windows::KindOf(ui.Front()->WindowId()).showsGains);
}

class SecondTaps final : public Expectation {
    // One control each time, what lies in front first.
    void AtRest() override {
        const std::vector<SeenControl> seen = SeenControls();
        for (const SeenControl& control : std::views::reverse(seen)) {
            if (!known.insert(Reading(*control.target)).second) continue;
            for (const float pause : {0.5f, 0.8f}) { // longer than a double click, too short to read anything
                const std::string twice = OutcomeOf(control, pause, true);
                const std::size_t end = twice.find('\n');
                if (end == std::string::npos) continue;
                const std::string once = OutcomeOf(control, pause, false);
                if (const std::string lasting = twice.substr(end); !once.empty() && lasting != once)
                    return Tell(control.name, ", tapped twice, leads to ", twice.substr(0, end), ": ",
                                Difference(once, lasting));
            }
            return;
        }
    }

    // Nothing if the second tap clicks the same, or nothing at all; else what it clicks, and what lasts. With
    // one tap, what lasts after the same time: others act meanwhile.
    static std::string OutcomeOf(const SeenControl& control, float pause, bool twice) {
        const auto told = Suppose([&]() -> std::string {
            constexpr float kLook = 3; // the first tap is meant
            Go(kLook);
            std::vector<std::string> clicked;
            const Connection clicks = CanvasInput::clicking.Add(
                [&](const TouchTarget& target) { clicked.push_back(Reading(target)); });
            Tap(control.pixels);
            if (twice && clicked.size() != 1) return "";
            Go(pause);
            if (twice) {
                Tap(control.pixels);
                if (clicked.size() != 2 || clicked[0] == clicked[1]) return "";
            }
            ComeToRest();
            if (twice && ShowsGains()) return ""; // it was only taken sooner
            return (twice ? clicked[1] : "") + '\n' + Lasting();
        });
        return told.value_or("");
    }

    std::set<std::string> known;
};

}

EXPECTATION(SecondTaps)
