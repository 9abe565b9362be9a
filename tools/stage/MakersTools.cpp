#include "tools/stage/MakersTools.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Slider.h"
#include "game/core/service/Module.h"
#include "game/makers/TestDataPlay.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Offers.h"

#include <cstdio>
#include <thread>

using namespace engine;
using namespace game;

namespace {

constexpr float kPatience = 20, kSettled = 1; // seconds

Object* Front(EWindow id) {
    WindowBase* front = UIManager::Instance().Front();
    return front && front->WindowId() == id && front->IsInteractable() ? &front->Owner() : nullptr;
}

bool Fail(Stage& stage, const std::string& what) {
    stage.TakePicture("lost");
    std::fprintf(stderr, "%s wasn't there.\n", what.c_str());
    return false;
}

bool OpenLog(Stage& stage) {
    const Object& trigger = *UIManager::Instance().Owner().Find("logTrigger");
    const Vec2 place = Canvas::Main().ToScreen(trigger.Position());
    stage.Pull(place, place, 0);
    stage.Run(2.2f);
    stage.Release();
    stage.Run(kSettled);
    return Front(EWindow::Log);
}

void TryScene(Stage& stage, const Object& scenes, const Object& button) {
    const std::string name = button.name;
    button.Need<Button>().Click(); // it may lie below the list's end
    stage.Run(kSettled);
    for (Button* each : scenes.FindDeep("stage")->AllInChildren<Button>(false)) {
        const Handle<Button> pressed = each; // those before it may have ended it
        if (pressed && pressed->Owner().IsActive()) stage.Tap(pressed->Owner());
        std::this_thread::sleep_for(std::chrono::milliseconds(100)); // sockets don't follow the stage's time
        stage.Run(kSettled / 2);
    }
    for (Button* key : scenes.FindDeep("keys")->AllInChildren<Button>(false)) stage.Tap(key->Owner());
    stage.Run(kSettled / 2);
    stage.TakePicture(name);
    stage.Tap(*scenes.FindDeep("leave"));
    stage.Run(0.2f);
}

bool Throw(Stage& stage, float across) {
    const Object& window = *Front(EWindow::TestDataPlay);
    window.FindDeep("touchX")->Need<Slider>().Set(across);
    window.FindDeep("touchY")->Need<Slider>().Set(0.8f);
    stage.Run(0.5f);
    stage.TakePicture("aimed");
    const int before = Module<TestDataPlay>::Instance()->currentThrow;
    stage.Tap(*window.FindDeep("throw"));
    stage.Run(3.6f);
    stage.TakePicture("thrown");
    return stage.RunUntil([&] { return Module<TestDataPlay>::Instance()->currentThrow != before; },
                          kPatience);
}

}

bool TryMakersTools(Stage& stage) {
    if (!RefuseOffers(stage) || !stage.RunUntil([] { return Front(EWindow::MainPage); }, kPatience))
        return Fail(stage, "The lobby");
    if (!OpenLog(stage)) return Fail(stage, "The log");
    stage.TakePicture("log");
    const Object& log = *Front(EWindow::Log);
    stage.Tap(*log.FindDeep("tryScenes"));
    stage.Run(0.2f);
    stage.TakePicture("scenes");
    const Object& scenes = *log.FindDeep("scenes");
    const Object* onLane = nullptr;
    for (auto& button : scenes.FindDeep("names")->Children())
        if (button->name == "BallPinModifier")
            onLane = &*button;
        else if (button->name != "ImpulseKeyTest" && button->name != "LevelEditor")
            TryScene(stage, scenes, *button);

    if (!onLane) return Fail(stage, "BallPinModifier");
    onLane->Need<Button>().Click();
    if (!stage.RunUntil([] { return Front(EWindow::TestDataPlay); }, kPatience))
        return Fail(stage, "The test play");
    stage.Run(kSettled);
    stage.TakePicture("BallPinModifier");
    const Object& play = *Front(EWindow::TestDataPlay);
    const auto leave = [&] {
        stage.Tap(*play.FindDeep("leave"));
        stage.Run(0.2f);
    };
    leave();
    TryScene(stage, *play.FindDeep("scenes"), *play.FindDeep("LevelEditor"));
    leave();
    if (!stage.RunUntil([] { return Module<TestDataPlay>::Instance()->currentThrow == 1; }, kPatience))
        return Fail(stage, "The first throw");
    stage.Tap(*Front(EWindow::TestDataPlay)->FindDeep("shown")); // the controls hide the ball
    if (!Throw(stage, 0) || !Throw(stage, 0.5f)) return Fail(stage, "The next throw");
    stage.Tap(*Front(EWindow::TestDataPlay)->FindDeep("close"));
    if (!RefuseOffers(stage) || !stage.RunUntil([] { return Front(EWindow::MainPage); }, kPatience))
        return Fail(stage, "The lobby");
    return true;
}
