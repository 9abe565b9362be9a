// Some players tap twice. The second tap means what the first one did: where something else has come under
// the finger meanwhile, that changes nothing that lasts.
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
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

// What comes of a second tap that clicks something else than the first one did.
struct SecondTap {
    std::string clicked; // by Reading, and so on one line
    std::string lasting;

    // Suppose only brings back a text: one line for what was clicked, then what lasts.
    std::string Told() const { return clicked + '\n' + lasting; }
    static std::optional<SecondTap> Read(const std::string& told) { // nothing when it is empty
        const std::size_t end = told.find('\n');
        if (end == std::string::npos) return {};
        return SecondTap{told.substr(0, end), told.substr(end + 1)};
    }
};

// A SecondTap as it is told. Empty if the second tap clicks the same as the first one, or nothing.
std::string TapTwice(const SeenControl& control, float pause) {
    Go(kLooks);
    std::vector<std::string> clicked;
    const Connection clicks =
        CanvasInput::clicking.Add([&](const TouchTarget& target) { clicked.push_back(Reading(target)); });
    Tap(control.pixels);
    if (clicked.size() != 1) return "";
    Go(pause);
    Tap(control.pixels);
    if (clicked.size() != 2 || clicked[0] == clicked[1]) return "";
    ComeToRest();
    if (ShowsGains()) return ""; // what the first tap has won was only taken sooner
    return SecondTap{clicked[1], Lasting()}.Told();
}

class SecondTaps final : public Expectation {
    // One control each time, what lies in front first.
    void AtRest() override {
        const std::vector<SeenControl> seen = SeenControls();
        for (const SeenControl& control : std::views::reverse(seen))
            if (tried.insert(Reading(*control.target)).second) return Try(control);
    }

    void Try(const SeenControl& control) const {
        for (const float pause : {0.5f, 0.8f}) { // longer than a double click, too short to read anything
            const std::string told = Suppose([&] { return TapTwice(control, pause); }).value_or("");
            const std::optional<SecondTap> second = SecondTap::Read(told);
            if (!second) continue;
            const auto lastingOnce = Suppose([&] { return TapOnce(control, pause); }); // from the same moment
            if (lastingOnce && second->lasting != *lastingOnce)
                return Tell(control.name, ", tapped twice, leads to ", second->clicked, ": ",
                            Difference(*lastingOnce, second->lasting));
        }
    }

    std::set<std::string> tried; // controls, by Reading
};

}

EXPECTATION(SecondTaps)
