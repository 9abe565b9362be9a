// How quiet the log is where players start the game themselves.
#pragma once

namespace game {

// From now until the program ends, only errors are printed in the terminal. The log's file has everything,
// also the lines that were written before there was a file. The program calls this first of all.
void UsePlayersTerminal();

}
