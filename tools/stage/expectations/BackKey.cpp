// The back key ends what lies in front, and changes nothing. Where it does more, or leads elsewhere,
// - one of the controls in front must do exactly the same: then the key is an answer;
// - none of them may end it without a change: then the key must do that.
#include "engine/base/Clock.h"
#include "engine/canvas/Text.h"
#include "engine/net/DirectTransport.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/expectations/Expectation.h"
#include "tools/stage/expectations/Lasting.h"
#include "tools/stage/expectations/Layers.h"

using namespace engine;
using namespace game;

namespace {

// With the layers that are seen then. Nothing if it can't be tried.
std::optional<Outcome> OutcomeOf(const std::function<void()>& act) {
    return SupposedOutcome([&] {
        act();
        ComeToRest();
        return Told(SeenLayers());
    });
}

// What a question asks, without numbers, since all questions share one window. Empty for other windows.
std::string WordsOf(const WindowBase& window) {
    std::string words;
    if (window.WindowId() == EWindow::CommonPopup)
        for (const Text* text : window.Owner().AllInChildren<Text>(false)) words += text->Shown();
    std::erase_if(words, [](char c) { return c >= '0' && c <= '9'; });
    return words;
}

// A question whether to try again what the line has failed. It is good by now, so both answers do the same.
bool IsAboutLine(const WindowBase& window) {
    constexpr double kRecent = 120; // seconds
    return window.WindowId() == EWindow::CommonPopup &&
           Clock::RealTime() - DirectTransport::lastTrouble < kRecent;
}

class BackKey final : public Expectation {
    void AtRest() override {
        const Layers before = SeenLayers();
        const WindowBase* window = UIManager::Instance().Front();
        const bool isOnlyPage = before.size() < 2;
        if (isOnlyPage || !window || IsAboutLine(*window)) return;
        if (window->WindowId() == EWindow::LuckyReward) return; // it comes in front when the player leaves
        if (!BeginTry(Told(before) + WordsOf(*window))) return;

        const auto byKey = OutcomeOf(GoBack);
        const auto byWaiting = OutcomeOf([] {});
        if (!byKey || !byWaiting || byWaiting->seen != Told(before)) return; // it leaves by itself
        const bool isRightPlace = Stays(before, byKey->seen) || Ends(before, byKey->seen);
        if (isRightPlace && byKey->lasting == byWaiting->lasting) return;
        const std::string fault = CompareWithControls(*window, before, *byKey, byWaiting->lasting);
        const bool isFirstThere = !fault.empty() && toldOf.insert(before.back()).second;
        if (isFirstThere) Tell(fault);
    }

    // `unchanged`: what lasts when nothing is done. Empty if a control in front does the same as the key.
    static std::string CompareWithControls(const WindowBase& window, const Layers& before,
                                           const Outcome& byKey, const std::string& unchanged) {
        bool isAnswer = Stays(before, byKey.seen) || Ends(before, byKey.seen);
        for (const SeenControl& control : ControlsOf(before.back(), window)) {
            const auto byControl = OutcomeOf([&] { Tap(control.pixels); });
            if (!byControl) continue;
            if (byControl->lasting == unchanged && Ends(before, byControl->seen))
                return Concat("the back key does more than ", control.name, ": ", byKey.seen, ' ',
                              Difference(byKey.lasting, byControl->lasting));
            if (!LeadsOut(*control.target) && *byControl == byKey) isAnswer = true;
        }
        if (isAnswer || AreChanging(before)) return "";
        return Concat("the back key leads from ", Told(before), " to ", byKey.seen);
    }

    // `front`: the layer in front, which is this window or something above all windows.
    static std::vector<SeenControl> ControlsOf(const std::string& front, const WindowBase& window) {
        const bool isWindow = front == NameOf(window.WindowId());
        std::vector<SeenControl> controls = SeenControls();
        std::erase_if(controls, [&](const SeenControl& control) {
            return isWindow ? control.window != &window
                            : control.name.find("Interface/" + front) == std::string::npos;
        });
        return controls;
    }

    // Whether all is still there, perhaps with a question above it. `seen`: layers, as Told names them.
    static bool Stays(const Layers& layers, const std::string& seen) {
        return (seen + ", ").starts_with(Told(layers) + ", ");
    }
    // Whether what was in front has gone, and all behind it is still there. Something else may have come.
    static bool Ends(const Layers& layers, const std::string& seen) {
        return Stays(Layers(layers.begin(), layers.end() - 1), seen) && !Stays(layers, seen);
    }

    std::set<std::string> toldOf; // layers in front: one fault each is enough
};

}

EXPECTATION(BackKey)
