// When the server refuses something, the player is told so, and not that the line is poor. So each control
// is touched once while it refuses everything.
#include "engine/canvas/Text.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"
#include "server/store/Route.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

std::set<std::string> SeenTexts() {
    std::set<std::string> texts;
    for (const Text* text : UIManager::Instance().Owner().AllInChildren<Text>(false))
        texts.insert(text->Shown());
    return texts;
}

// Only within Suppose: the server refuses everything from now on. Empty if all is well.
std::string FindFault(const SeenControl& control, StageServers& servers) {
    constexpr int kSteps = 6;
    constexpr float kStep = 0.5f; // seconds
    servers.refusal = EErrorCode::ItemLocked;
    std::string refused; // the request, if the player waits for its answer
    const Connection answers =
        server::DirectServers::answered.Add([&](const server::Route& route, EErrorCode status) {
            if (status == servers.refusal && UIManager::Instance().loadingShow()) refused = route.key;
        });
    const std::set<std::string> before = SeenTexts();
    Tap(control.pixels);
    bool isTold = false;
    for (int i = 0; i < kSteps; i++) {
        Go(kStep);
        const std::set<std::string> texts = SeenTexts();
        if (!refused.empty() && texts.contains(LocalizeKey::Get("networkerror_try_later")))
            return refused + " is refused, and the line is blamed";
        // So may be a countdown's next second: rather no fault than a false one.
        const bool isAnyNew = !std::ranges::includes(before, texts);
        if (isAnyNew) isTold = true;
    }
    return refused.empty() || isTold ? "" : refused + " is refused without a word";
}

class ToldRefusals final : public Expectation {
    void AtRest() override {
        StageServers* servers = StageServers::Running();
        if (!servers || !GameFramework::IsLoginSuccess) return; // before the sign-in, the game asks by itself
        for (const SeenControl& control : SeenControls()) {
            if (!BeginTry(control.name)) continue;
            const std::string fault = Suppose([&] { return FindFault(control, *servers); });
            if (!fault.empty()) Tell(fault, ": ", control.name);
            return; // one at a time
        }
    }
};

}

EXPECTATION(ToldRefusals)
