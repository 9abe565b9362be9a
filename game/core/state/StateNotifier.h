// Raised after any stack of states has changed: its top was `old` and is `now`. Either may be null.
#pragma once
#include "engine/base/Event.h"

namespace game {

class StateBase;
class StateManager;

engine::Event<const StateManager&, StateBase* /*old*/, StateBase* /*now*/>& StateNotifier();

}
