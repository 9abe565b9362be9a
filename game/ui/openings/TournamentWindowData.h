// What the window of the running cup is opened with.
#pragma once

namespace game {

struct TournamentWindowData {
    bool refreshProgress = false; // a match has ended: the window shows the player's step to the next stage
};

}
