#include "tools/stage/Tutorial.h"

#include "engine/render/Camera.h"
#include "game/core/service/Module.h"
#include "game/play/ToturialPlay.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/battle/ToturialWindow.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Stage.h"

using namespace engine;
using namespace game;

namespace {

using Step = ToturialPlay::EStage;

bool IsAt(Step step) {
    const ToturialPlay* play = Module<ToturialPlay>::Instance();
    return play && play->currentStage() == step;
}

// The tutorial's lane is there from its first step on.
Vec2 OnScreen(Vec3 place) {
    const auto& camera = RegularBowlingScene::Instance()->cameraController->Owner().Need<Camera>();
    return camera.WorldToScreen(place).XY();
}

Vec2 BallOnScreen() { return OnScreen(RegularBowlingScene::Instance()->bowlingBall().Owner().Position()); }

// Above the play; null before it has opened.
ToturialWindow* Window() {
    return static_cast<ToturialWindow*>(UIManager::Instance().GetWindow(EWindow::Toturial));
}

// Does what the tutorial asks for. Each part is false when the tutorial doesn't go on.
class Pupil {
public:
    Pupil(Stage& stage, bool isFilmed) : stage(stage), isFilmed(isFilmed) {}

    bool Begin() {
        return stage.RunUntil([] { return Window() && Window()->IsMasked(); }, kPatience) &&
               Reach(Step::stage1, "hello");
    }

    // A straight throw, the first time let go too early.
    bool ThrowStraight() {
        ChooseBall();
        if (!Reach(Step::stage2, "pull")) return false;
        stage.Pull(BallOnScreen(), Lerp(BallOnScreen(), Window()->MiddleTarget(), 0.5f), 0.4f);
        stage.Release();
        if (!Reach(Step::errorRelease, "too-early") || !Reach(Step::stage2, "again")) return false;
        stage.Pull(BallOnScreen(), Window()->MiddleTarget(), 0.6f);
        if (!Reach(Step::stage3, "let-go")) return false;
        stage.Release();
        return Reach(Step::stage1Throw, "throw") && Reach(Step::newStage2, "next");
    }

    // A curve from further left, the first time slid to the wrong side.
    bool ThrowCurve() {
        ChooseBall();
        if (!Reach(Step::stage4, "slide") || !SlideBall() || !Reach(Step::stage6, "curve")) return false;
        stage.Pull(BallOnScreen(), Window()->AdvancedTarget(), 0.6f);
        if (!Reach(Step::stage6WithinArea, "let-go")) return false;
        stage.Release();
        return Reach(Step::stage6Throw, "throw") && Reach(Step::stageFinish, "question");
    }

private:
    static constexpr float kPatience = 25; // seconds

    void TakePicture(const char* name) {
        if (!isFilmed) stage.TakePicture(name);
    }

    bool Reach(Step step, const char* picture) {
        if (!stage.RunUntil([step] { return IsAt(step); }, kPatience)) return false;
        stage.Run(1);
        TakePicture(picture);
        return true;
    }

    void ChooseBall() {
        stage.Tap(Vec2{100, 100}); // past what the tutorial says
        stage.Run(1.5f);
        TakePicture("choose");
        const RegularBowlingScene& lane = *RegularBowlingScene::Instance();
        stage.Tap(OnScreen(lane.GetBallStartPosition() - lane.Axes().forward * 0.8f + Vec3::Up() * 0.1f));
    }

    bool SlideBall() {
        constexpr int kMostSlides = 60;
        const float width = BowlingOperationUI::HandWidth();
        const Vec2 from = ScreenSize() * 0.45f;
        stage.Pull(from, from + Vec2{width * 0.05f, 0}, 0.3f); // to the wrong side
        stage.Release();
        if (!Reach(Step::stage5, "slide-again")) return false;
        const Vec2 left = from - Vec2{width * 0.1f, 0};
        stage.Pull(from, left, 0.5f);
        stage.Run(0.3f);
        TakePicture("sliding");
        // The finger never leaves the screen: each pull takes it back to `left`, and then a little further.
        for (int i = 0; i < kMostSlides && !IsAt(Step::stage6); i++)
            stage.Pull(left, from - Vec2{width * (0.1f + 0.01f * float(i)), 0}, 0.1f);
        stage.Release();
        return true;
    }

    Stage& stage;
    const bool isFilmed;
};

}

bool PlayTutorial(Stage& stage, bool film) {
    stage.Film(film);
    Pupil pupil(stage, film);
    return pupil.Begin() && pupil.ThrowStraight() && pupil.ThrowCurve();
}
