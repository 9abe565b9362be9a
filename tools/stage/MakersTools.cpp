#include "tools/stage/MakersTools.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/makers/TestDataPlay.h"
#include "game/net/Session.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/Bowler.h"
#include "tools/stage/Offers.h"

#include <cstdio>
#include <set>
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

bool IsInLobby(Stage& stage) {
    return (RefuseOffers(stage) && stage.RunUntil([] { return Front(EWindow::MainPage); }, kPatience)) ||
           Fail(stage, "The lobby");
}

// The way to all tools.
bool OpenLog(Stage& stage) {
    if (!IsInLobby(stage)) return false;
    const Object& trigger = *UIManager::Instance().Owner().Find("logTrigger");
    const Vec2 place = Canvas::Main().ToScreen(trigger.Position());
    stage.Pull(place, place, 0);
    stage.Run(2.2f);
    stage.Release();
    stage.Run(kSettled);
    return Front(EWindow::Log) || Fail(stage, "The log");
}

bool OpenTool(Stage& stage, const char* button, EWindow id) {
    if (!OpenLog(stage)) return false;
    stage.Tap(*Front(EWindow::Log)->FindDeep(button));
    if (!stage.RunUntil([id] { return Front(id); }, kPatience)) return Fail(stage, button);
    stage.Run(kSettled);
    return true;
}

void TryScene(Stage& stage, const Object& scenes, const Object& button) {
    const std::string name = button.name;
    button.Need<Button>().Click(); // it may lie below the list's end
    stage.Run(kSettled);
    const auto buttons = scenes.FindDeep("stage")->AllInChildren<Button>(false);
    for (const Handle<Button>& each : std::vector<Handle<Button>>(buttons.begin(), buttons.end())) {
        if (each && each->Owner().IsActive()) stage.Tap(each->Owner()); // one before it may have ended it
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
    stage.Run(2 * kSettled); // the camera comes back
    stage.TakePicture("aimed");
    const int before = Module<TestDataPlay>::Instance()->currentThrow;
    stage.Tap(*window.FindDeep("throw"));
    stage.Run(3.6f);
    stage.TakePicture("thrown");
    return stage.RunUntil([&] { return Module<TestDataPlay>::Instance()->currentThrow != before; },
                          kPatience);
}

bool TryScenes(Stage& stage) {
    static const std::set<std::string> kOnLane{"BallPinModifier", "ImpulseKeyTest", "LevelEditor"},
        kLeadAway{"ShowSceneTest", "EquipGuideTest"};
    if (!OpenLog(stage)) return false;
    stage.TakePicture("log");
    const Object& log = *Front(EWindow::Log);
    stage.Tap(*log.FindDeep("tryScenes"));
    stage.Run(0.2f);
    stage.TakePicture("scenes");
    const Object& scenes = *log.FindDeep("scenes");
    for (auto& button : scenes.FindDeep("names")->Children())
        if (!kOnLane.contains(button->name) && !kLeadAway.contains(button->name))
            TryScene(stage, scenes, *button);

    scenes.FindDeep("BallPinModifier")->Need<Button>().Click();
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
    return true;
}

// On the lane that the scenes have led to.
bool TryTestPlay(Stage& stage) {
    if (!stage.RunUntil([] { return Module<TestDataPlay>::Instance()->currentThrow == 1; }, kPatience))
        return Fail(stage, "The first throw");
    if (!Throw(stage, 0) || !Throw(stage, 0.5f)) return Fail(stage, "The next throw");
    stage.Tap(*Front(EWindow::TestDataPlay)->FindDeep("shown"));
    stage.Run(kSettled);
    stage.TakePicture("numbers");
    stage.Tap(*Front(EWindow::TestDataPlay)->FindDeep("close"));
    return true;
}

// Each is answered, and the maker stays signed in.
bool TryRequests(Stage& stage) {
    constexpr float kHeartbeats = 40; // seconds for some
    if (!OpenTool(stage, "requests", EWindow::TestMessage)) return false;
    const Object& window = *Front(EWindow::TestMessage);
    const Text& reply = window.FindDeep("reply")->Need<Text>();
    const auto isAnswered = [&](const std::string& name) {
        return stage.RunUntil([&] { return reply.Shown().starts_with(name + ": None"); }, kPatience) ||
               Fail(stage, "The reply to " + name);
    };
    if (!isAnswered("TestLogin")) return false;
    stage.Run(kHeartbeats);
    if (!Front(EWindow::TestMessage)) return Fail(stage, "The window of requests");
    for (const char* name : {"GetMail", "RankData", "GetShopInfo"}) {
        stage.Tap(*window.FindDeep(name));
        if (!isAnswered(name)) return false;
    }
    stage.TakePicture("requests");
    stage.Tap(*window.FindDeep("close"));
    return true;
}

// A match whose messages can be read.
bool TryPlainMatch(Stage& stage) {
    if (!OpenTool(stage, "server", EWindow::SetRoute)) return false;
    const Object& window = *Front(EWindow::SetRoute);
    stage.Tap(*window.FindDeep("dropdown"));
    stage.Run(kSettled);
    stage.TakePicture("servers");
    const std::string own = Session::OwnAddress() + "/prod/Bowling/";
    for (Text* text : Canvas::Main().Owner().AllInChildren<Text>(false))
        if (text->Shown() == own) {
            stage.Tap(text->Owner());
            break;
        }
    stage.Run(kSettled);
    stage.Tap(*window.FindDeep("battleEncrypt")->FindDeep("switch"));
    stage.Run(0.2f);
    stage.TakePicture("server");
    stage.Tap(*window.FindDeep("confirmBtn"));
    if (!stage.RunUntil([] { return GameFramework::IsLoginSuccess; }, kPatience))
        return Fail(stage, "The chosen server");
    if (!IsInLobby(stage)) return false;
    Bowler bowler(stage);
    const auto match = [] { return NewMatchPlay::Current(); };
    for (EWindow page : {EWindow::MainPage, EWindow::MapChooseWnd})
        if (stage.RunUntil([&] { return match() || Front(page); }, 5) && !match()) {
            stage.Run(1); // nobody pays for a match that has only just come into sight
            stage.Tap(*Front(page)->FindDeep("play"));
        }
    if (!stage.RunUntil([&] { return bowler.IsAsked(); }, 120)) return Fail(stage, "The opponent");
    if (!bowler.Throw()) return Fail(stage, "The throw");
    const int score = match()->GetTotalScore(EPlayer::RemotePlayer);
    if (!stage.RunUntil([&] { return match()->GetTotalScore(EPlayer::RemotePlayer) != score; }, 120))
        return Fail(stage, "The opponent's throw");
    stage.TakePicture("plain-match");
    return true;
}

}

bool TryMakersTools(Stage& stage) {
    return TryScenes(stage) && TryTestPlay(stage) && TryRequests(stage) && TryPlainMatch(stage);
}
