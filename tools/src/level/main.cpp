// Plays a single level by touches, without a display, and leaves pictures of its moments.
#include "engine/base/Text.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Scene.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/FunModes.h"
#include "tools/stage/MakersTools.h"
#include "tools/stage/Stage.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Tutorial.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage =
    R"(usage: tools/level NUMBER|tutorial|drunk|domino|strikes|makers DIR [--size 1080x1920] [--film]
       [--frames N]

Plays the level of that number on the map, from 1, a fun mode or the makers' tools, and puts pictures into DIR: of its
moments, or ten a second of all throws. Ends with 0 when the result window was reached.

--frames  films all of it, every Nth frame, and lists in motion.txt what came, went or jumped at once
)";

WindowBase* Shown(EWindow id) {
    WindowBase* top = UIManager::Instance().GetTop();
    return top && top->WindowId() == id && top->IsInteractable() ? top : nullptr;
}

bool Play(Stage& stage, StageServers& servers, int level, bool film) {
    if (!Module<GameDataHub>::Instance()->GetLevelConfig(level)) {
        std::fprintf(stderr, "There is no level %d.\n", level + 1);
        return false;
    }
    servers.PassLevels(level);
    stage.Run(0.2f);
    UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
    if (!stage.RunUntil([] { return Shown(EWindow::ChooseLevel); }, 5)) return false;
    stage.TakePicture("map");
    WindowBase& map = *Shown(EWindow::ChooseLevel);
    SignalMgr::Raise<EGameEvent::ChooseLevelNode>(Module<GameDataHub>::Instance()->GetLevelConfig(level));
    stage.Run(0.5f);
    stage.TakePicture("level");
    stage.Tap(*map.Owner().FindDeep("start"));

    Bowler bowler(stage);
    stage.Film(film);
    stage.Run(1.5f);
    stage.TakePicture("intro");
    while (true) {
        const bool goesOn =
            stage.RunUntil([&] { return bowler.IsAsked() || Shown(EWindow::SingleLevelResult); }, 20);
        if (!goesOn) return false;
        if (Shown(EWindow::SingleLevelResult)) break;
        if (!bowler.Throw()) return false;
    }
    stage.Run(1);
    stage.TakePicture("end");
    stage.Tap({float(Screen::Width()) / 2, float(Screen::Height()) / 2}); // past the reward
    stage.Run(1.5f);
    stage.TakePicture("way-on");
    return true;
}

}

int main(int count, char** words) try {
    const bool isTutorial = count > 2 && words[1] == std::string_view("tutorial");
    constexpr std::string_view kFunModes[] = {"drunk", "domino", "strikes"};
    const bool isMakers = count > 2 && words[1] == std::string_view("makers");
    if (isMakers) setenv("LANECREST_MAKERS", "1", 1);
    const auto funMode = count > 2 ? std::ranges::find(kFunModes, words[1]) : std::end(kFunModes);
    const bool isFun = funMode != std::end(kFunModes);
    const int number = count > 2 ? ParseNumber<int>(words[1]).value_or(0) : 0;
    std::optional<Offscreen::Size> size = Offscreen::Size();
    int frames = 0;
    bool film = false, valid = number > 0 || isTutorial || isFun || isMakers;
    for (int i = 3; i < count && valid; i++) {
        const std::string_view word = words[i];
        if (word == "--film")
            film = true;
        else if (word == "--frames" && ++i < count)
            valid = (frames = ParseNumber<int>(words[i]).value_or(0)) > 0;
        else if (word == "--size" && ++i < count)
            valid = bool(size = Offscreen::ParseSize(words[i]));
        else
            valid = false;
    }
    if (!valid) {
        std::fputs(kUsage, stderr);
        return 2;
    }
    Stage stage(words[2], *size);
    if (frames) stage.FilmAll(frames);
    StageServers servers;
    stage.BeginChapter("play");
    servers.StartAsKnownGuest();
    if (!stage.RunUntil([] { return GameFramework::IsLoginSuccess; }, 10))
        throw Fault("The game doesn't start.");
    Module<GiftBagManager>::Instance()->wasShown = true; // else one opens over the play
    if (isMakers) return TryMakersTools(stage) ? 0 : 1;
    if (isFun) {
        stage.Film(film);
        return PlayFunMode(stage, FunPlayType(funMode - kFunModes)) ? 0 : 1;
    }
    if (isTutorial) {
        GuideManager::StartGuidePVP();
        GameFramework::StartTutorial();
    }
    if (isTutorial ? PlayTutorial(stage, film) : Play(stage, servers, number - 1, film)) return 0;
    std::fputs("The play didn't reach its result.\n", stderr);
    return 1;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
