// What benchmarks of the game begin with.
#pragma once
#include "engine/base/TempFolder.h"

void RunFrame(); // of the game, without drawing

// A game needs this to run without a sound, a log and a display, on an empty disk. Nothing is left at its
// end.
class BareGame {
public:
    BareGame();
    ~BareGame();

private:
    engine::TempFolder data;
};
