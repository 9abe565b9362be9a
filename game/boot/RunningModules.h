// The keepers and managers that know of the player. GameRunningState makes them anew at each start and
// restart, so that nothing of one account outlives it.
#pragma once

namespace game::RunningModules {

void Create();
void Destroy();

}
