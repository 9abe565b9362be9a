#pragma once

namespace game {

// Players start the program from a terminal of theirs: from now until its end, only errors go there. The rest
// is in the log's file, also what comes before that is open.
void UsePlayersTerminal();

}
