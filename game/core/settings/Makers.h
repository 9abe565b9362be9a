// Whether this game shows its makers' tools; players see none of them.
#pragma once

namespace game::Makers {

inline bool areShown = false;
inline bool choosesRoute = false;    // the next start asks for the server first
inline bool skipPauseServer = false; // signs in although the server says that it is closed

}
