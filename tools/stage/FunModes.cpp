#include "tools/stage/FunModes.h"

#include "engine/base/Clock.h"
#include "engine/canvas/ScrollView.h"
#include "game/core/service/Module.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Offers.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr float kDay = 24 * 3600, kPatience = 20, kSettled = 1; // seconds

WindowBase* Shown(EWindow id) {
    WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id && front->IsInteractable() ? front : nullptr;
}

bool Press(Stage& stage, EWindow window, std::string_view part, std::string_view button) {
    const bool isThere = stage.RunUntil([&] { return Shown(window); }, kPatience);
    stage.Run(kSettled);
    stage.TakePicture(isThere ? NameOf(window) : "lost");
    Object* control = isThere ? Shown(window)->Owner().FindDeep(part) : nullptr;
    if (control && !button.empty()) control = control->FindDeep(button);
    if (!control || !control->IsActive()) {
        std::fprintf(stderr, "%s wasn't reached, or has no %s.\n", NameOf(window), std::string(part).c_str());
        return false;
    }
    stage.Tap(*control);
    return true;
}

bool IsOpen(FunPlayType mode) {
    const FunPlayInfo* info = Module<FunPlayDataKeeper>::Instance()->GetFunPlayInfo(mode);
    return info && info->isOpen;
}

bool ShowCard(Stage& stage) {
    if (!RefuseOffers(stage) || !stage.RunUntil([] { return Shown(EWindow::MainPage); }, kPatience)) {
        stage.TakePicture("lost");
        std::fputs("The lobby wasn't reached.\n", stderr);
        return false;
    }
    const Object& lobby = Shown(EWindow::MainPage)->Owner();
    if (lobby.FindDeep("modes")->Need<Carousel>().Current() == 0) {
        stage.Tap(*lobby.FindDeep("left")); // to the last one; who has played it finds it again
        stage.Run(kSettled);
    }
    return true;
}

}

bool PlayFunMode(Stage& stage, FunPlayType mode) {
    static constexpr const char* kCards[] = {"drunk", "domino", "strikes"};
    if (!ShowCard(stage)) return false;
    if (!IsOpen(mode)) Clock::Advance(kDay);
    if (!stage.RunUntil([&] { return IsOpen(mode); }, kPatience)) return false; // the card asks
    stage.TakePicture("FunCard");
    stage.Tap(*Shown(EWindow::MainPage)
                   ->Owner()
                   .FindDeep("modes")
                   ->Need<ScrollView>()
                   .Content()
                   ->Owner()
                   .Children()
                   .back()
                   ->FindDeep("play"));
    if (!Press(stage, EWindow::FunPlayChooseMode, kCards[int(mode)], "play") ||
        !Press(stage, EWindow::FunPlayStart, "start", ""))
        return false;
    Bowler bowler(stage);
    const auto hasEnded = [] { return Shown(EWindow::FunPlayResult) != nullptr; };
    while (!hasEnded()) {
        if (!stage.RunUntil([&] { return bowler.IsAsked() || hasEnded(); }, 2 * kPatience)) return false;
        if (!hasEnded() && !bowler.Throw()) return false;
    }
    return Press(stage, EWindow::FunPlayResult, "collect", "") &&
           Press(stage, EWindow::FunPlayChooseMode, "close", "") &&
           stage.RunUntil([] { return UIManager::Instance().GetTop()->WindowId() == EWindow::MainPage; },
                          kPatience);
}
