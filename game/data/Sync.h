// The server knows what the player has, and the game shows it. Where the two may differ, such as after an
// answer that was lost, this asks the server for all of it. UserInfoKeeper::SyncData takes the answer in.
#pragma once

namespace game::Sync {

void Ask();   // unless a match is played: the lobby asks after it. An open question is asked anew
void Renew(); // asks anew if a question is open, since that answer may not know what has just changed
void Done();  // called by SyncData, while that answer is taken in

// Whoever is told how much money the player has calls this first: it notes that answer as the newest. False
// if a newer one has told it already: then this one must not change it, and the server is asked instead.
bool NoteMoneyAnswer();
bool HasHappenedSince(int request); // whether everything was told after that request

}
