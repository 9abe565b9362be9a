#include "tools/stage/Bowler.h"

#include "engine/platform/Screen.h"
#include "engine/render/Camera.h"
#include "game/core/service/Module.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/simulation/RegularBowlingScene.h"
#include "tools/stage/Aim.h"

using namespace engine;
using namespace game;

Bowler::Bowler(Stage& stage) : stage(stage) {
    choice = SignalMgr::Subscribe<EGameEvent::ChooseBallEnter>(
        [this](const auto&, const auto& offered) { ball = *offered.at(0); });
    chosen = SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>([this] { ball.Reset(); });
    counted = SignalMgr::Subscribe<EGameEvent::CheckThrowScore>([this] { throws++; });
}

bool Bowler::IsAsked() const {
    const NewMatchPlay* match = NewMatchPlay::Current();
    if (!ball || !match) return bool(ball);
    return match->IsLocalTurn() && match->TurnTime() > 0 &&
           static_cast<LocalBattleTimer&>(match->Timer()).enterResponse;
}

void Bowler::Picture(const char* name) {
    if (pictures) stage.TakePicture(name);
}

bool Bowler::Choose() {
    const auto& camera = RegularBowlingScene::Instance()->cameraController->Owner().Need<Camera>();
    constexpr float kLooks = 0.6f; // while the balls roll in; one that was picked before comes by itself
    bool isChosen = stage.RunUntil([&] { return !ball; }, kLooks);
    if (!isChosen) Picture("choose");
    for (int tries = 0; !isChosen; tries++) { // it may still roll in
        if (tries == 5) return false;
        stage.Tap(camera.WorldToScreen(ball->Owner().Position()).XY());
        isChosen = stage.RunUntil([&] { return !ball; }, kLooks);
    }
    stage.Run(0.2f);
    return true;
}

bool Bowler::Throw() {
    if (!Choose()) return false;
    RegularBowlingScene& lane = *RegularBowlingScene::Instance();
    Picture("ready");

    const Aim aim = FindAim(lane);
    const Vec2 screen{float(Screen::Width()), float(Screen::Height())};
    const auto& gesture = *BowlingOperationUI::Current();
    const float line = gesture.Owner().rect->AnchorMax().y * screen.y;
    // Slide the ball with the finger above the line ...
    const Vec2 hold{screen.x / 2, line + screen.y * 0.1f};
    const float width = BowlingOperationUI::HandWidth();
    const float toSide = aim.across / RegularBowlingScene::SlideOfScreen() * width;
    stage.Pull(hold, hold + Vec2{toSide, 0}, 0.3f);
    stage.Run(0.2f);
    stage.Release();
    // ... and draw the stick.
    stage.Pull({screen.x / 2, line - 10}, {screen.x / 2 + aim.stick * width, line * 0.1f}, 0.5f);
    stage.Run(0.2f);
    Picture("aim");
    const int before = throws;
    stage.Release();
    stage.Run(1.2f);
    Picture("swing");
    stage.Run(2);
    Picture("roll");
    const auto isCounted = [&] { return throws > before || !RegularBowlingScene::Instance(); }; // or all over
    const auto hasHit = [] {
        const BowlingBall* rolling = RegularBowlingScene::Instance()->Balls().bowlingBall();
        return !rolling || rolling->isHitPin();
    };
    stage.RunUntil([&] { return isCounted() || hasHit(); }, 10);
    stage.Run(0.25f);
    Picture("hit");
    stage.Run(0.6f);
    Picture("fall");
    stage.Run(1.2f);
    Picture("again");
    if (!stage.RunUntil(isCounted, 20)) return false;
    stage.Run(0.4f);
    Picture("result");
    pictures = false;
    return true;
}
