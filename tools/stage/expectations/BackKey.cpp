// The back key ends what lies in front, or answers it, and changes nothing behind it. It must do the same
// as one of the controls there: where an answer changes nothing at all, as that one does.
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
        if (!isRightPlace || byKey->lasting != byWaiting->lasting)
            CompareWithControls(before, *byKey, *byWaiting, isRightPlace);
    }

    // The key has led elsewhere, or changed something. Does a control in front give the same answer?
    void CompareWithControls(const Layers& before, const Outcome& byKey, const Outcome& byWaiting,
                             bool isRightPlace) {
        bool isAnswer = isRightPlace;
        for (const SeenControl& control : ControlsOf(before.back())) {
            const auto byControl = OutcomeOf([&] { Tap(control.pixels); });
            if (!byControl) continue;
            const bool changesNothing = byControl->lasting == byWaiting.lasting;
            if (changesNothing && Ends(before, byControl->seen))
                return TellOnce(before, "the back key does more than ", control.name, ": ", byKey.seen, ' ',
                                Difference(byKey.lasting, byControl->lasting));
            if (!LeadsOut(*control.target) && *byControl == byKey) isAnswer = true;
        }
        if (!isAnswer && !AreChanging(before))
            TellOnce(before, "the back key leads from ", Told(before), " to ", byKey.seen);
    }

    // Once for each layer in front.
    template <class... Words> void TellOnce(const Layers& layers, const Words&... words) {
        if (BeginTry("fault in " + layers.back())) Tell(words...);
    }

    // Of the layer in front: a window, or something above all windows.
    static std::vector<SeenControl> ControlsOf(const std::string& front) {
        const WindowBase* window = UIManager::Instance().Front(); // there is one: see AtRest
        const bool isWindow = front == NameOf(window->WindowId());
        std::vector<SeenControl> controls = SeenControls();
        std::erase_if(controls, [&](const SeenControl& control) {
            return isWindow ? control.window != window
                            : control.name.find("Interface/" + front) == std::string::npos;
        });
        return controls;
    }

    // Whether what was in front has gone, and all behind it is still there. Something else may have come.
    static bool Ends(const Layers& before, const std::string& after) {
        const std::string behind = Told(Layers(before.begin(), before.end() - 1));
        return after == behind || (after.starts_with(behind + ", ") && !Stays(before, after));
    }
    // Whether all is still there, perhaps with a question above it.
    static bool Stays(const Layers& before, const std::string& after) {
        return (after + ", ").starts_with(Told(before) + ", ");
    }
};

}

EXPECTATION(BackKey)
