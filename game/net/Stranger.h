// Who speaks where a server's words are shown.
#pragma once
#include "engine/net/Http.h"
#include "game/net/Session.h"

namespace game::Session {

// The address of a server that isn't the player's own: what it says is its word, not the game's. Else empty.
inline std::string Stranger() { return AccountMark().empty() ? "" : engine::PinnedUrl(server).url; }

}
