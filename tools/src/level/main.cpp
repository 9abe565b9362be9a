// Plays a single level by touches, without a display, and leaves pictures of its moments.
#include "engine/base/Text.h"
#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"
#include "tools/src/level/Aim.h"
#include "tools/stage/Tutorial.h"
#include "tools/stage/StageServers.h"
#include "tools/stage/Stage.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr const char* kUsage = "usage: tools/level NUMBER|tutorial DIR [--size 1080x1920] [--film]\n"
                               "Plays the level of that number on the map, from 1, and puts pictures of it "
                               "into DIR: of its moments, or ten\n"
                               "a second of all throws. Ends with 0 when the result window was reached.\n";

WindowBase* Shown(EWindow id) {
    WindowBase* top = UIManager::Instance().GetTop();
    return top && top->WindowId() == id && top->IsInteractable() ? top : nullptr;
}

class Bowler {
public:
    explicit Bowler(Stage& stage) : stage(stage) {
        choice = SignalMgr::Subscribe<EGameEvent::ChooseBallEnter>(
            [this](const auto&, const auto& offered) { ball = *offered.at(0); });
        chosen = SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>([this] { ball.Reset(); });
        counted = SignalMgr::Subscribe<EGameEvent::CheckThrowScore>([this] { throws++; });
    }

    bool IsAsked() const { return bool(ball); }

    bool Throw() {
        RegularBowlingScene& lane = *RegularBowlingScene::Instance();
        const auto& camera = lane.cameraController->Owner().Need<Camera>();
        stage.Run(1);
        Picture("choose");
        stage.Tap(camera.WorldToScreen(ball->Owner().Position()).XY());
        if (!stage.RunUntil([&] { return !ball; }, 3)) return false;
        stage.Run(1);

        Picture("ready");

        const Aim aim = FindAim(lane);
        const Vec2 screen{float(Screen::Width()), float(Screen::Height())};
        const auto& gesture = *BowlingOperationUI::Current();
        const float line = gesture.Owner().rect->AnchorMax().y * screen.y;
        // Slide the ball with the finger above the line ...
        const Vec2 hold{screen.x / 2, line + screen.y * 0.1f};
        const float toSide = aim.across / GameConfig().ballHorizonRange *
                             GameConfig().ballThrowHorizonScreenRatio * screen.x / 2;
        stage.Pull(hold, hold + Vec2{toSide, 0}, 0.3f);
        stage.Run(0.5f);
        stage.Release();
        // ... and draw the stick.
        stage.Pull({screen.x / 2, line - 10}, {screen.x * (0.5f + aim.stick), line * 0.1f}, 0.5f);
        stage.Run(0.3f);
        Picture("aim");
        const int before = throws;
        stage.Release();
        stage.Run(1.2f);
        Picture("swing");
        stage.Run(2);
        Picture("roll");
        stage.RunUntil([&] { return throws > before || lane.bowlingBall().isHitPin(); }, 10);
        stage.Run(0.25f);
        Picture("hit");
        stage.Run(0.6f);
        Picture("fall");
        stage.Run(1.2f);
        Picture("again");
        if (!stage.RunUntil([&] { return throws > before; }, 20)) return false;
        stage.Run(0.4f);
        Picture("result");
        pictures = false;
        return true;
    }

private:
    void Picture(const char* name) {
        if (pictures) stage.TakePicture(name);
    }

    Stage& stage;
    bool pictures = true; // of the first throw
    Handle<BowlingBall> ball;
    int throws = 0;
    Subscription choice, chosen, counted;
};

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
    const int number = count > 2 ? ParseNumber<int>(words[1]).value_or(0) : 0;
    std::optional<Offscreen::Size> size = Offscreen::Size();
    bool film = false, valid = number > 0 || isTutorial;
    for (int i = 3; i < count && valid; i++) {
        const std::string_view word = words[i];
        if (word == "--film")
            film = true;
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
    StageServers servers;
    servers.StartAsKnownGuest();
    if (!stage.RunUntil([] { return GameFramework::IsLoginSuccess; }, 10))
        throw Fault("The game doesn't start.");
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
