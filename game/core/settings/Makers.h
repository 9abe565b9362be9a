// Whether this game shows its makers' tools; players see none of them.
#pragma once

namespace game::Makers {

inline bool areShown = false;

}
