// What a player's game is shown of the opponent's turn in an online match: each thing as it happens, or all
// of it once more when the game asks.
#pragma once
#include "common/records/Envelopes.h"
#include "server/core/MatchClock.h"

namespace game::server {

class Watcher {
public:
    // `tell`: sends a frame to the player's game.
    Watcher(const MatchClock& clock, std::function<void(const ResponseWrapper&)> tell)
        : clock(clock), tell(std::move(tell)) {}

    // Turns live as long as their match. Null: the game shows none.
    void Watch(const Turn* turn) { watched = turn; }
    const Turn* Watched() const { return watched; }
    void OnLineLost() { sent = nullptr; } // with all that was on its way

    // ---- do nothing while the game shows another turn

    void ShowMove(const Turn& turn, const BallMoveData& move);
    void ShowThrow(const Turn& turn); // it has arrived, or there is none
    void ShowResult(const Turn& turn);

    void Repeat(); // shows all of the turn again

private:
    const MatchClock& clock;
    const std::function<void(const ResponseWrapper&)> tell;
    const Turn* watched = nullptr;
    // The turn whose record is still on its way to the game, and until when, however slow the line is.
    const Turn* sent = nullptr;
    double arrivesAt = 0;
};

}
