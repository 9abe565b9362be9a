// How quiet the log is where players start the game themselves.
#pragma once

namespace game {

// From now on, only errors are printed in the terminal, and GameLog only lets errors pass (filterLogType).
// The log's file also has all that the engine logs, even from before there was a file. The program calls this
// first of all.
void UsePlayersTerminal();

}
