#include "engine/base/Clock.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/net/DirectTransport.h"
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

struct Outcome {
    std::string layers, lasting;
    bool operator==(const Outcome&) const = default;
};

std::optional<Outcome> OutcomeOf(const std::function<void()>& act) {
    const auto told = Suppose([&] {
        act();
        ComeToRest();
        return Told(SeenLayers()) + '\n' + Lasting();
    });
    if (!told) return {};
    const std::size_t end = told->find('\n');
    return Outcome{told->substr(0, end), told->substr(end)};
}

// What a question asks, since all have one window.
std::string WordsOf(const WindowBase& window) {
    std::string words;
    if (window.WindowId() == EWindow::CommonPopup)
        for (const Text* text : window.Owner().AllInChildren<Text>(false)) words += text->Shown();
    std::erase_if(words, [](char c) { return c >= '0' && c <= '9'; });
    return words;
}

// Another try would end it without a trace, now that nothing is spoilt.
bool IsAboutLine(const WindowBase& window) {
    constexpr double kRecent = 120; // seconds
    return window.WindowId() == EWindow::CommonPopup &&
           Clock::RealTime() - DirectTransport::lastTrouble < kRecent;
}

bool LeadsOut(const SeenControl& control) {
    const auto* button = dynamic_cast<const Button*>(control.target.Get());
    return button && (button->sound == "close" || button->sound == "back");
}

// The back key ends or answers what lies in front, and changes nothing behind it. Where an answer changes
// nothing at all, it is that one.
class BackKey final : public Expectation {
    void AtRest() override {
        const Layers before = SeenLayers();
        const WindowBase* window = UIManager::Instance().Front();
        if (before.size() < 2 || !window || IsAboutLine(*window) ||
            window->WindowId() == EWindow::LuckyReward || // on the way out
            !known.insert(Told(before) + WordsOf(*window)).second)
            return;
        const auto after = OutcomeOf([] { GoBack(); });
        if (!after) return;
        const bool stays = Stays(before, after->layers), ends = Ends(before, after->layers);
        const auto waited = OutcomeOf([] {});
        if (!waited || waited->layers != Told(before)) return; // it leaves by itself
        if ((stays || ends) && after->lasting == waited->lasting) return;

        bool isAnswer = stays || ends;
        for (const SeenControl& control : ControlsOf(before.back())) {
            const auto other = OutcomeOf([&] { Tap(control.pixels); });
            if (!other) continue;
            if (Ends(before, other->layers) && other->lasting == waited->lasting)
                return TellOnce(before, "the back key does more than ", control.name, ": ", after->layers,
                                ' ', Difference(after->lasting, other->lasting));
            isAnswer |= !LeadsOut(control) && other == after;
        }
        if (!isAnswer && !AreChanging(before))
            TellOnce(before, "the back key leads from ", Told(before), " to ", after->layers);
    }

    template <class... Words> void TellOnce(const Layers& layers, const Words&... words) {
        if (faulty.insert(layers.back()).second) Tell(words...);
    }

    static std::vector<SeenControl> ControlsOf(const std::string& front) {
        const WindowBase* window = UIManager::Instance().Front();
        const bool isWindow = front == NameOf(window->WindowId());
        std::vector<SeenControl> controls = SeenControls();
        std::erase_if(controls, [&](const SeenControl& control) {
            return isWindow ? control.window != window
                            : control.name.find("Interface/" + front) == std::string::npos;
        });
        return controls;
    }

    // What lies behind the one in front is left. Something else may follow that.
    static bool Ends(const Layers& before, const std::string& after) {
        const std::string behind = Told(Layers(before.begin(), before.end() - 1));
        return after == behind || (after.starts_with(behind + ", ") && !Stays(before, after));
    }
    // Perhaps with a question above it.
    static bool Stays(const Layers& before, const std::string& after) {
        return (after + ", ").starts_with(Told(before) + ", ");
    }

    std::set<std::string> known;
    std::set<std::string> faulty; // in front
};

}

EXPECTATION(BackKey)
