#include "tools/stage/FunModes.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/canvas/ScrollView.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Offers.h"

using namespace engine;
using namespace game;

namespace {

constexpr float kDay = 24 * 3600, kAnswerComes = 20, kWindowSettles = 1; // seconds

// The name of its card in the window where players choose a mode.
const char* CardOf(FunPlayType mode) {
    switch (mode) {
    case FunPlayType::drunkBowling:
        return "drunk";
    case FunPlayType::dominoBowling:
        return "domino";
    case FunPlayType::strikeMaster:
        return "strikes";
    case FunPlayType::BowlingChallenge:
        break;
    }
    throw Fault("this mode has no card");
}

// Waits for the window, and touches a part of it or a button inside that part.
bool Press(Stage& stage, EWindow window, std::string_view part, std::string_view button = "") {
    if (!stage.RunUntil([&] { return FrontWindow(window); }, kAnswerComes))
        return stage.TellMissing(NameOf(window));
    stage.TakePictureAfter(kWindowSettles, NameOf(window));
    const WindowBase* front = FrontWindow(window); // it may have gone again
    const Object* control = front ? front->Owner().FindDeep(part) : nullptr;
    if (control && !button.empty()) control = control->FindDeep(button);
    if (!control || !control->IsActive()) return stage.TellMissing(Concat(NameOf(window), "'s ", part));
    stage.Tap(*control);
    return true;
}

// The lobby's cards form a ring with the fun modes on the last one. Who has played them finds it in front.
bool ShowCard(Stage& stage) {
    if (!ReachLobby(stage)) return false;
    const bool isFirstCard = PartOf(EWindow::MainPage, "modes").Need<Carousel>().Current() == 0;
    if (isFirstCard) stage.TapAndWait(PartOf(EWindow::MainPage, "left"), kWindowSettles);
    return true;
}

// Each mode is closed on one day of three. Then that passes.
bool WaitUntilOpen(Stage& stage, FunPlayType mode) {
    const auto isOpen = [mode] {
        const FunPlayInfo* info = FunPlays().GetFunPlayInfo(mode);
        return info && info->isOpen;
    };
    if (!isOpen()) Clock::Advance(kDay);
    // The card asks the server by itself.
    return stage.RunUntil(isOpen, kAnswerComes) || stage.TellMissing("An open mode");
}

void PressPlayOnCard(Stage& stage) {
    const Object& cards = PartOf(EWindow::MainPage, "modes").Need<ScrollView>().Content()->Owner();
    stage.TakePicture("FunCard");
    stage.Tap(PartOf(ChildOf(cards, -1), "play"));
}

bool ThrowUntilResult(Stage& stage) {
    Bowler bowler(stage);
    const auto hasEnded = [] { return FrontWindow(EWindow::FunPlayResult) != nullptr; };
    while (!hasEnded()) {
        if (!stage.RunUntil([&] { return bowler.IsAsked() || hasEnded(); }, 2 * kAnswerComes))
            return stage.TellMissing("The next throw");
        if (!hasEnded() && !bowler.Throw()) return stage.TellMissing("The throw's result");
    }
    return true;
}

}

bool PlayFunMode(Stage& stage, FunPlayType mode) {
    if (!ShowCard(stage) || !WaitUntilOpen(stage, mode)) return false;
    PressPlayOnCard(stage);
    const auto isBack = [] { return IsPage(EWindow::MainPage); };
    return Press(stage, EWindow::FunPlayChooseMode, CardOf(mode), "play") &&
           Press(stage, EWindow::FunPlayStart, "start") && ThrowUntilResult(stage) &&
           Press(stage, EWindow::FunPlayResult, "collect") &&
           Press(stage, EWindow::FunPlayChooseMode, "close") && stage.RunUntil(isBack, kAnswerComes);
}
