// Switches for those who make the game: what shows and changes it from inside. Players never see any of it.
#pragma once

namespace game::Makers {

inline bool areShown = false;        // the makers' tools
inline bool choosesRoute = false;    // the next sign-in first asks for the server; that resets it
inline bool skipPauseServer = false; // signing in goes on although the server says that it is closed

}
