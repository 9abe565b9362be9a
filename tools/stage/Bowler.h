// Throws for the player, by touches: picks a ball, slides it, draws the stick. Of the first throw it leaves
// pictures.
#pragma once
#include "game/core/signal/SignalMgr.h"
#include "game/simulation/BowlingBall.h"
#include "tools/stage/Stage.h"

class Bowler {
public:
    explicit Bowler(Stage& stage);

    bool IsAsked() const; // to pick a ball
    bool Choose();
    bool Throw(); // and choose before

private:
    void Picture(const char* name);

    Stage& stage;
    bool pictures = true;
    engine::Handle<game::BowlingBall> ball; // the first of those offered
    int throws = 0;
    engine::Connection choice, chosen, counted;
};
