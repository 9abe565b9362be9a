// The league, and its halls, of which players pick one.
#pragma once

namespace game {

// The one that was chosen last on this device or, if that is locked, the last that is open; -1 without any.
int ChosenHall();
void RememberHall(int scene);

// In which the player is, an EloData. Some defeats don't cost it, except in the classic ladder.
int OwnLeague();

}
