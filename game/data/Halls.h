// The league in which the player is, and the halls where it bowls. Each hall is a lane, and opens with the
// rating.
#pragma once

namespace game {

// The hall that was chosen last on this device, a SceneConfigData. If that is locked, the last one that is
// open; -1 without any.
int ChosenHall();
void RememberHall(int scene);

// The id of an EloData. Players keep their league through some defeats; only in the classic ladder it
// always follows from the rating.
int OwnLeague();

}
