#include "tools/stage/Tutorial.h"

#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/play/ToturialPlay.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/battle/ToturialWindow.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"
#include "tools/stage/Stage.h"

using namespace engine;
using namespace game;

namespace {

using Step = ToturialPlay::EStage;

bool IsAt(Step step) {
    const ToturialPlay* play = Module<ToturialPlay>::Instance();
    return play && play->currentStage() == step;
}

Vec2 OnScreen(Vec3 place) {
    const auto& camera = RegularBowlingScene::Instance()->cameraController->Owner().Need<Camera>();
    return camera.WorldToScreen(place).XY();
}

}

bool PlayTutorial(Stage& stage, bool film) {
    stage.Film(film);
    const auto reaches = [&](Step step, const char* picture) {
        if (!stage.RunUntil([&] { return IsAt(step); }, 25)) return false;
        stage.Run(1);
        if (!film) stage.TakePicture(picture);
        return true;
    };
    const auto chooses = [&] {
        stage.Tap(Vec2{100, 100});
        stage.Run(1.5f);
        if (!film) stage.TakePicture("choose");
        const RegularBowlingScene& lane = *RegularBowlingScene::Instance();
        stage.Tap(OnScreen(lane.GetBallStartPosition() - lane.Axes().forward * 0.8f + Vec3::Up() * 0.1f));
    };
    const auto& window = [] {
        return static_cast<ToturialWindow*>(UIManager::Instance().GetWindow(EWindow::Toturial));
    };

    if (!stage.RunUntil([&] { return window() && window()->IsMasked(); }, 25)) return false;
    if (!reaches(Step::stage1, "hello")) return false;
    chooses();
    if (!reaches(Step::stage2, "pull")) return false;
    const auto ball = [] {
        return OnScreen(RegularBowlingScene::Instance()->bowlingBall().Owner().Position());
    };
    stage.Pull(ball(), Lerp(ball(), window()->MiddleTarget(), 0.5f), 0.4f); // too early
    stage.Release();
    if (!reaches(Step::errorRelease, "too-early") || !reaches(Step::stage2, "again")) return false;
    stage.Pull(ball(), window()->MiddleTarget(), 0.6f);
    if (!reaches(Step::stage3, "let-go")) return false;
    stage.Release();
    if (!reaches(Step::stage1Throw, "throw") || !reaches(Step::newStage2, "next")) return false;

    chooses();
    if (!reaches(Step::stage4, "slide")) return false;
    const Vec2 size{float(Screen::Width()), float(Screen::Height())};
    const float width = BowlingOperationUI::HandWidth();
    const Vec2 from = size * 0.45f;
    stage.Pull(from, from + Vec2{width * 0.05f, 0}, 0.3f); // the other way
    stage.Release();
    if (!reaches(Step::stage5, "slide-again")) return false;
    stage.Pull(from, from - Vec2{width * 0.1f, 0}, 0.5f);
    stage.Run(0.3f);
    if (!film) stage.TakePicture("sliding");
    for (int i = 0; i < 60 && !IsAt(Step::stage6); i++)
        stage.Pull(from - Vec2{width * 0.1f, 0}, from - Vec2{width * (0.1f + 0.01f * float(i)), 0}, 0.1f);
    stage.Release();
    if (!reaches(Step::stage6, "curve")) return false;
    stage.Pull(ball(), window()->AdvancedTarget(), 0.6f);
    if (!reaches(Step::stage6WithinArea, "let-go")) return false;
    stage.Release();
    if (!reaches(Step::stage6Throw, "throw") || !reaches(Step::stageFinish, "question")) return false;
    return true;
}
