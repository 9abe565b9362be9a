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
    if (!ball) return false;
    const NewMatchPlay* match = NewMatchPlay::Current();
    if (!match) return true;
    // In a match the server begins the turn first. The timer of the player's own turns is a LocalBattleTimer.
    return match->IsLocalTurn() && match->TurnTime() > 0 &&
           static_cast<LocalBattleTimer&>(match->Timer()).HasBegun();
}

void Bowler::Picture(const char* name) {
    if (takesPictures) stage.TakePicture(name);
}

void Bowler::PictureAfter(float seconds, const char* name) {
    stage.Run(seconds);
    Picture(name);
}

bool Bowler::Choose() {
    constexpr float kRollsIn = 0.6f; // seconds; a ball that was picked before comes by itself meanwhile
    constexpr int kMostTouches = 5;  // the ball may still be rolling, away from where it is touched
    // Balls are only offered on a lane that is complete.
    const auto& camera = RegularBowlingScene::Instance()->cameraController->Owner().Need<Camera>();
    const auto isChosen = [this] { return !ball; };
    for (int touches = 0; !stage.RunUntil(isChosen, kRollsIn); touches++) {
        if (touches == 0) Picture("choose");
        if (touches == kMostTouches) return false;
        stage.Tap(camera.WorldToScreen(ball->Owner().Position()).XY());
    }
    stage.Run(0.2f);
    return true;
}

bool Bowler::Throw() {
    if (!Choose()) return false;
    Picture("ready");
    const Aim aim = FindAim(*RegularBowlingScene::Instance());
    // Above this line a finger slides the ball, below it draws the stick. Choosing a ball has opened that
    // panel.
    const float lineHeight =
        BowlingOperationUI::Current()->Owner().rect->AnchorMax().y * float(Screen::Height());
    Slide(aim.across, lineHeight);
    DrawStick(aim.stick, lineHeight);
    Picture("aim");
    if (!WatchThrow()) return false;
    takesPictures = false;
    return true;
}

void Bowler::Slide(float across, float lineHeight) {
    const Vec2 from{float(Screen::Width()) / 2, lineHeight + float(Screen::Height()) * 0.1f};
    const float pixels = across / RegularBowlingScene::SlideOfScreen() * BowlingOperationUI::HandWidth();
    stage.Pull(from, from + Vec2{pixels, 0}, 0.3f);
    stage.Run(0.2f);
    stage.Release();
}

void Bowler::DrawStick(float stick, float lineHeight) {
    const float middle = float(Screen::Width()) / 2;
    stage.Pull({middle, lineHeight - 10},
               {middle + stick * BowlingOperationUI::HandWidth(), lineHeight * 0.1f}, 0.5f);
    stage.Run(0.2f);
}

// Lets go, and waits until the throw is counted.
bool Bowler::WatchThrow() {
    const int before = throws;
    // Without a lane, the play is over.
    const auto isCounted = [&] { return throws > before || !RegularBowlingScene::Instance(); };
    const auto hasHit = [] { // only asked while there is a lane
        const BowlingBall* rolling = RegularBowlingScene::Instance()->Balls().bowlingBall();
        return !rolling || rolling->isHitPin();
    };
    stage.Release();
    PictureAfter(1.2f, "swing");
    PictureAfter(2, "roll");
    stage.RunUntil([&] { return isCounted() || hasHit(); }, 10);
    PictureAfter(0.25f, "hit");
    PictureAfter(0.6f, "fall");
    PictureAfter(1.2f, "again");
    if (!stage.RunUntil(isCounted, 20)) return false;
    PictureAfter(0.4f, "result");
    return true;
}
