// The halls of the league, of which players pick one.
#pragma once

namespace game {

// The one that was chosen last on this device or, if that is locked, the last that is open; -1 without any.
int ChosenHall();
void RememberHall(int scene);

}
