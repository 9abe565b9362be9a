// Where the servers are, and who this game is to them.
#pragma once
#include "engine/net/Http.h"

#include <cstdint>

namespace game::Session {

inline std::string server = "http://127.0.0.1"; // of the game server, without a path; set before sign-in
inline std::string token;                       // of the sign-in; empty until then, and after a restart

std::string MatchServer(); // the address of its socket
engine::HttpHeaders Headers();

// For requests and their transfers. Counts from a random start, since the server keeps answers by them.
int NewNumber();

}
