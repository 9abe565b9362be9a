// The server that the player's own game runs, unless it plays on another's: its troubles are this device's.
#pragma once

namespace game::OwnServer {

inline bool isUsed = false;
inline bool hasFailed = false; // it couldn't be started the last time

}
