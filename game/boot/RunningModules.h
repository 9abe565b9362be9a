// The services that live as long as somebody plays.
#pragma once

namespace game::RunningModules {

void Create();
void Destroy();

}
