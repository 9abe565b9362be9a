// Tells of every change on any stack of states, once it has been made: whose top was `old`, and is `now`.
// Either may be null.
#pragma once
#include "engine/base/Event.h"

namespace game {

class StateBase;
class StateManager;

engine::Event<const StateManager&, StateBase* /*old*/, StateBase* /*now*/>& StateNotifier();

}
