#include "tools/src/journey/Demands.h"

#include "engine/platform/Input.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Sight.h"

#include <cstdio>

using namespace engine;
using namespace game;

Demands::Demands(Stage& stage) : stage(stage) {
    stage.pictureTaken = [this] { AskIfQuiet(); };
}

void Demands::AskIfQuiet() {
    if (isAsking) return;
    isAsking = true;
    const bool isThrowing = RegularBowlingScene::Instance() || !Input::Touches().empty();
    const WindowBase* front = UIManager::Instance().Front();
    // A search would soon lead into a match.
    const bool isSearching = front && front->WindowId() == EWindow::MatchSearch;
    if (!isThrowing && !isSearching && ComeToRest()) expectations.AtRest();
    isAsking = false;
}

void Demands::Tell(const std::string& fault) {
    std::fprintf(stderr, "FAULT (%s): %s\n", ScreenNow().c_str(), fault.c_str());
    stage.TakePicture("fault");
    faults++;
}
