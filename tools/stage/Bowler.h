// Throws for the player, by touches on the screen: picks a ball, slides it to its place, draws the stick
// and lets go. Its first throw leaves pictures.
#pragma once
#include "game/core/signal/SignalMgr.h"
#include "game/simulation/BowlingBall.h"
#include "tools/stage/Stage.h"

class Bowler {
public:
    explicit Bowler(Stage& stage);

    bool IsAsked() const; // balls are offered, and the player may pick one
    bool Choose();        // picks the first one. False when that doesn't succeed
    bool Throw();         // picks a ball, throws it, and waits for the result. False when none comes

private:
    void Slide(float across, float lineHeight);
    void DrawStick(float stick, float lineHeight);
    bool WatchThrow();
    void Picture(const char* name);
    void PictureAfter(float seconds, const char* name);

    Stage& stage;
    bool takesPictures = true;
    engine::Handle<game::BowlingBall> ball; // the first of those that are offered; null: none are
    int throws = 0;                         // that have been counted
    engine::Connection choice, chosen, counted;
};
