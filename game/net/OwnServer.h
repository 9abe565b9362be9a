// The server that the program runs on this device, for players who play at home. When it has a trouble,
// this device has it, and the player reads what it is. The program (app/Servers) sets all of this, on the
// main thread.
#pragma once
#include <functional>
#include <string>

namespace game::OwnServer {

enum class Trouble {
    None,
    InUse,      // another game, perhaps on another computer, has taken over the folder with the progress
    NoLocks,    // the folder is on a drive that can't keep others out
    Unreadable, // one of its files can't be read
    Package,    // files of the game are missing or damaged
    Other
};

inline bool isUsed = false;             // the game plays on it
inline Trouble trouble = Trouble::None; // why it couldn't be started the last time
inline std::string unreadable;          // the file, set with Trouble::Unreadable
// Whether the disk is too full for its writes.
inline std::function<bool()> lacksRoom = [] { return false; };

}
