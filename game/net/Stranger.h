// Players must be able to tell the words of somebody else's server from the game's own.
#pragma once
#include "engine/net/Http.h"
#include "game/net/Session.h"

namespace game::Session {

// The server's address, to be shown beside what it says. Empty for the player's own server.
inline std::string Stranger() { return AccountMark().empty() ? "" : engine::PinnedUrl(server).url; }

}
