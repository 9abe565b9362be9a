// States of the game that only have their names: connections and requests go by those. For use in a test:
//
//     states.statesRoot = "Net";
//     states.PushState("MatchPlayState");
//
// Each file that includes this registers them; the first one counts.
#pragma once
#include "game/core/state/GameFramework.h"
#include "game/core/state/StateBase.h"

namespace net_states {
class MatchPlayState : public game::StateBase {};
class GameRunningState : public game::StateBase {};
REGISTER_STATE("Net", MatchPlayState)
REGISTER_STATE("Net", GameRunningState)
}
