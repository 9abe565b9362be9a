// What benchmarks of the game begin with.
#pragma once
#include "engine/base/TempFolder.h"

void RunFrame(); // of the game, without drawing
// Runs frames until then, and returns how many. A Fault when the game gets stuck, since its log is off.
int RunUntil(const std::function<bool()>& isReached, const std::function<void()>& runFrame = RunFrame);

// A game needs this to run without a sound, a log and a display, on an empty disk. At its end the game is
// gone, but the log stays off, and the next game has to open settings of its own.
class BareGame {
public:
    BareGame();
    ~BareGame();

private:
    engine::TempFolder data;
};
