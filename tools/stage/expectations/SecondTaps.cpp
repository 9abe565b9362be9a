// Some players tap twice. The second tap means what the first one did: where something else has come under
// the finger meanwhile, that changes nothing that lasts.
#include "engine/canvas/Text.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Lasting.h"

#include <ranges>

using namespace engine;
using namespace game;

namespace {

// Its name and what it says, on one line and without numbers.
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

constexpr float kLooks = 3; // seconds in which the player looks at the control: the first tap is meant

// What lasts after one tap. It takes as long as two would, since others act meanwhile.
std::string TapOnce(const SeenControl& control, float pause) {
    Go(kLooks);
    Tap(control.pixels);
    Go(pause);
    ComeToRest();
    return Lasting();
}

// The Reading of what the second tap clicks. Nothing if it clicks the same as the first one, or nothing.
std::optional<std::string> TapTwice(const SeenControl& control, float pause) {
    Go(kLooks);
    std::vector<std::string> clicked;
    const Connection clicks =
        CanvasInput::clicking.Add([&](const TouchTarget& target) { clicked.push_back(Reading(target)); });
    Tap(control.pixels);
    if (clicked.size() != 1) return {};
    Go(pause);
    Tap(control.pixels);
    if (clicked.size() != 2 || clicked[0] == clicked[1]) return {};
    ComeToRest();
    if (ShowsGains()) return {}; // what the first tap has won was only taken sooner
    return clicked[1];
}

class SecondTaps final : public Expectation {
    // One control each time, what lies in front first.
    void AtRest() override {
        const std::vector<SeenControl> seen = SeenControls();
        for (const SeenControl& control : std::views::reverse(seen))
            if (BeginTry(Reading(*control.target))) return Try(control);
    }

    void Try(const SeenControl& control) const {
        for (const float pause : {0.5f, 0.8f}) { // longer than a double click, too short to read anything
            const auto twice = SupposedOutcome([&] { return TapTwice(control, pause); });
            if (!twice) continue;
            const std::string once = Suppose([&] { return TapOnce(control, pause); }); // from the same moment
            if (!once.empty() && twice->lasting != once)
                return Tell(control.name, ", tapped twice, leads to ", twice->seen, ": ",
                            Difference(once, twice->lasting));
        }
    }
};

}

EXPECTATION(SecondTaps)
