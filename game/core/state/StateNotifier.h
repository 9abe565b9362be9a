// An event that tells of changes in any StateManager's stack: the state on top was `old` and is `now`. Either
// is null when there is none. After PopState, `now` has resumed already; after PopToState, it will.
#pragma once
#include "engine/base/Event.h"

namespace game {

class StateBase;
class StateManager;

engine::Event<const StateManager&, StateBase* /*old*/, StateBase* /*now*/>& StateNotifier();

}
