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
#include "tools/stage/Hands.h"
#include "tools/stage/Offers.h"

#include <set>
#include <thread>

using namespace engine;
using namespace game;

namespace {

constexpr float kPatience = 20, kSettled = 1; // seconds: until something is there, and until it is still

// ---- the log window, which leads to all others

// It opens when a corner of the screen is held for two seconds.
bool OpenLog(Stage& stage) {
    if (!ReachLobby(stage)) return false;
    const Object& trigger = PartOf(UIManager::Instance().Owner(), "logTrigger");
    const Vec2 place = Canvas::Main().ToScreen(trigger.Position());
    stage.Pull(place, place, 0);
    stage.Run(2.2f);
    stage.Release();
    stage.Run(kSettled);
    return FrontWindow(EWindow::Log) || stage.TellMissing("The log");
}

bool OpenTool(Stage& stage, const char* button, EWindow id) {
    if (!OpenLog(stage)) return false;
    stage.Tap(PartOf(EWindow::Log, button));
    if (!stage.RunUntil([id] { return FrontWindow(id); }, kPatience)) return stage.TellMissing(button);
    stage.Run(kSettled);
    return true;
}

// ---- test scenes

void LeaveScene(Stage& stage, const Object& scenes) { stage.TapAndWait(PartOf(scenes, "leave"), 0.2f); }

void TryScene(Stage& stage, const Object& scenes, const Object& button) {
    const std::string name = button.name;
    button.Need<Button>().Click(); // without a touch: it may lie below the list's end
    stage.Run(kSettled);
    const auto inScene = PartOf(scenes, "stage").AllInChildren<Button>(false);
    // By handles, since a button may end the others.
    for (const Handle<Button>& each : std::vector<Handle<Button>>(inScene.begin(), inScene.end())) {
        if (each && each->Owner().IsActive()) stage.Tap(each->Owner());
        std::this_thread::sleep_for(std::chrono::milliseconds(100)); // sockets don't follow the stage's time
        stage.Run(kSettled / 2);
    }
    // These only press a key in the scene, and stay until it is left.
    for (Button* key : PartOf(scenes, "keys").AllInChildren<Button>(false)) stage.Tap(key->Owner());
    stage.TakePictureAfter(kSettled / 2, name);
    LeaveScene(stage, scenes);
}

void TryScenesInLog(Stage& stage, const Object& scenes) {
    static const std::set<std::string> kNeedLaneOrLeadAway{"BallPinModifier", "ImpulseKeyTest", "LevelEditor",
                                                           "ShowSceneTest", "EquipGuideTest"};
    for (auto& button : PartOf(scenes, "names").Children())
        if (!kNeedLaneOrLeadAway.contains(button->name)) TryScene(stage, scenes, *button);
}

// The first of them begins the test play, and is open there.
bool TryScenesOnLane(Stage& stage, const Object& scenesInLog) {
    PartOf(scenesInLog, "BallPinModifier").Need<Button>().Click();
    if (!stage.RunUntil([] { return FrontWindow(EWindow::TestDataPlay); }, kPatience))
        return stage.TellMissing("The test play");
    stage.TakePictureAfter(kSettled, "BallPinModifier");
    const Object& play = NeedFront(EWindow::TestDataPlay);
    LeaveScene(stage, play); // for the list of scenes
    TryScene(stage, PartOf(play, "scenes"), PartOf(play, "LevelEditor"));
    LeaveScene(stage, play); // and now the list
    return true;
}

bool TryScenes(Stage& stage) {
    if (!OpenLog(stage)) return false;
    stage.TakePicture("log");
    stage.TapAndWait(PartOf(EWindow::Log, "tryScenes"), 0.2f, "scenes");
    const Object& scenes = PartOf(EWindow::Log, "scenes");
    TryScenesInLog(stage, scenes);
    return TryScenesOnLane(stage, scenes);
}

// ---- the test play, where the scenes have led to

bool ThrowByNumbers(Stage& stage, float across) {
    const auto throwNumber = [] { return Module<TestDataPlay>::Instance()->currentThrow; };
    PartOf(EWindow::TestDataPlay, "touchX").Need<Slider>().Set(across);
    PartOf(EWindow::TestDataPlay, "touchY").Need<Slider>().Set(0.8f);
    stage.TakePictureAfter(2 * kSettled, "aimed"); // the camera comes back
    const int before = throwNumber();
    stage.TapAndWait(PartOf(EWindow::TestDataPlay, "throw"), 3.6f, "thrown");
    return stage.RunUntil([&] { return throwNumber() != before; }, kPatience);
}

bool TryTestPlay(Stage& stage) {
    if (!stage.RunUntil([] { return Module<TestDataPlay>::Instance()->currentThrow == 1; }, kPatience))
        return stage.TellMissing("The first throw");
    if (!ThrowByNumbers(stage, 0) || !ThrowByNumbers(stage, 0.5f)) return stage.TellMissing("The next throw");
    stage.TapAndWait(PartOf(EWindow::TestDataPlay, "shown"), kSettled, "numbers");
    stage.Tap(PartOf(EWindow::TestDataPlay, "close"));
    return true;
}

// ---- requests by hand

// Each is answered, and the maker stays signed in.
bool TryRequests(Stage& stage) {
    constexpr float kHeartbeats = 40; // seconds in which the game sends some
    if (!OpenTool(stage, "requests", EWindow::TestMessage)) return false;
    const Object& window = NeedFront(EWindow::TestMessage);
    const Text& reply = PartOf(window, "reply").Need<Text>();
    const auto isAnswered = [&](const std::string& name) {
        return stage.RunUntil([&] { return reply.Shown().starts_with(name + ": None"); }, kPatience) ||
               stage.TellMissing("The reply to " + name);
    };
    if (!isAnswered("TestLogin")) return false;
    stage.Run(kHeartbeats);
    if (!FrontWindow(EWindow::TestMessage)) return stage.TellMissing("The window of requests");
    for (const char* name : {"GetMail", "RankData", "GetShopInfo"}) {
        stage.Tap(PartOf(window, name));
        if (!isAnswered(name)) return false;
    }
    stage.TakePicture("requests");
    stage.Tap(PartOf(window, "close"));
    return true;
}

// ---- a match whose messages aren't scrambled, so that they can be read

bool ChooseOwnServer(Stage& stage) {
    stage.TapAndWait(PartOf(EWindow::SetRoute, "dropdown"), kSettled, "servers");
    const std::string own = Session::OwnAddress() + "/prod/Bowling/";
    const auto texts = Canvas::Main().Owner().AllInChildren<Text>(false);
    const auto found = std::ranges::find(texts, own, &Text::Shown);
    if (found == texts.end()) return stage.TellMissing("The own server");
    stage.TapAndWait((*found)->Owner(), kSettled);
    return true;
}

bool SignInWithoutScrambling(Stage& stage) {
    if (!OpenTool(stage, "server", EWindow::SetRoute) || !ChooseOwnServer(stage)) return false;
    stage.TapAndWait(PartOf(PartOf(EWindow::SetRoute, "battleEncrypt"), "switch"), 0.2f, "server");
    stage.Tap(PartOf(EWindow::SetRoute, "confirmBtn"));
    return stage.RunUntil([] { return GameFramework::IsLoginSuccess; }, kPatience) ||
           stage.TellMissing("The chosen server");
}

// Not everybody is asked for a hall.
void SearchMatch(Stage& stage) {
    constexpr float kPageComes = 5; // seconds
    const auto match = [] { return NewMatchPlay::Current(); };
    for (EWindow page : {EWindow::MainPage, EWindow::MapChooseWnd})
        if (stage.RunUntil([&] { return match() || FrontWindow(page); }, kPageComes) && !match()) {
            stage.Run(1); // nobody pays for a match that has only just come into sight
            stage.Tap(PartOf(page, "play"));
        }
}

bool TryPlainMatch(Stage& stage) {
    constexpr float kOpponentTakes = 120; // seconds
    if (!SignInWithoutScrambling(stage) || !ReachLobby(stage)) return false;
    Bowler bowler(stage);
    SearchMatch(stage);
    if (!stage.RunUntil([&] { return bowler.IsAsked(); }, kOpponentTakes))
        return stage.TellMissing("The opponent");
    if (!bowler.Throw()) return stage.TellMissing("The throw");
    const auto opponentsScore = []() -> std::optional<int> { // nothing once the match is over
        const NewMatchPlay* match = NewMatchPlay::Current();
        return match ? std::optional(match->GetTotalScore(EPlayer::RemotePlayer)) : std::nullopt;
    };
    const std::optional<int> before = opponentsScore();
    const auto hasThrown = [&] { return opponentsScore() && opponentsScore() != before; };
    if (!stage.RunUntil(hasThrown, kOpponentTakes)) return stage.TellMissing("The opponent's throw");
    stage.TakePicture("plain-match");
    return true;
}

}

bool TryMakersTools(Stage& stage) {
    return TryScenes(stage) && TryTestPlay(stage) && TryRequests(stage) && TryPlainMatch(stage);
}
