// Where the servers are, and who this game is to them.
#pragma once
#include "engine/net/Http.h"

#include <map>

namespace game::Session {

inline std::string server = "http://127.0.0.1"; // of the game server, without a path; set before sign-in
inline std::string token;                       // of the sign-in; empty until then, and after a restart

// The addresses of the routes, as the server configuration says.
inline std::map<std::string, std::string> routeDict;
// Of one of them, or of a path on the server itself. Empty, and logged, when there is none.
std::string AddressOf(const std::string& route);

std::string MatchServer(); // the address of its socket
engine::HttpHeaders Headers();

// For requests and their transfers. Counts from a random start, since the server keeps answers by them.
int NewNumber();

}
