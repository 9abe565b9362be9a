// An event that tells of changes in any StateManager's stack. It is raised after the change: the state on
// top was `old` and is `now`. Either is null when there is none.
#pragma once
#include "engine/base/Event.h"

namespace game {

class StateBase;
class StateManager;

engine::Event<const StateManager&, StateBase* /*old*/, StateBase* /*now*/>& StateNotifier();

}
