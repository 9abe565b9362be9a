// Keeps what the game shows the same as what the server knows.
#pragma once

namespace game::Sync {

void Ask();   // for all that the player has; once at a time, and not during a match
void Renew(); // after a change that tells no balance: an answer on its way may not know of it
void Done();

// An answer that newer ones have overtaken mustn't change a balance: it is asked for instead.
bool IsOvertaken();
// The server has told everything since that request.
bool HasHappenedSince(int request);

}
