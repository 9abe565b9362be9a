// States of the game by name, without what they do: `states.statesRoot = "Net"`.
#pragma once
#include "game/core/state/GameFramework.h"
#include "game/core/state/StateBase.h"

namespace net_states {
class MatchPlayState : public game::StateBase {};
class GameRunningState : public game::StateBase {};
REGISTER_STATE("Net", MatchPlayState)
REGISTER_STATE("Net", GameRunningState)
}
