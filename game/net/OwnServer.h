// The server that the player's own game runs, unless it plays on another's: its troubles are this device's.
#pragma once
#include <functional>
#include <string>

namespace game::OwnServer {

enum class Trouble { None, InUse, NoLocks, Unreadable, Package, Other };

inline bool isUsed = false;
inline Trouble trouble = Trouble::None;                        // why it couldn't be started the last time
inline std::string unreadable;                                 // the file
inline std::function<bool()> lacksRoom = [] { return false; }; // for what it has to keep

}
