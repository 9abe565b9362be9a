// Where the servers are, and who this game is to them.
#pragma once
#include "engine/net/Http.h"

#include <functional>
#include <map>

namespace game::Session {

// Of the game server, without a path: "http://127.0.0.1:7421"; empty until it is found. It may end in the
// server's key, see engine::PinnedUrl.
inline std::string server;
inline std::string named; // what the player has given as its address; if it is none, `server` stays empty
inline std::string token; // of the sign-in; empty until then, and after a restart
inline bool hasOtherKey = false; // whether another server than the named one has answered last

// Whether others can play there too. Else nothing is offered that needs them, or the makers.
bool IsShared();

// For what the device remembers of an account: each server has accounts of its own. Empty for those of the
// player's own server.
std::string AccountMark();

// By what that server knows this device. It means nothing to any other.
std::string DeviceId();

// Sets `server` anew, some frames later. For when it can't be reached: the player's own server ends with the
// game that ran it, and another game takes over.
inline std::function<void()> findServer = [] {};

// The addresses of the routes, as the server configuration says.
inline std::map<std::string, std::string> routeDict;
// Of one of them, or of a path on the server itself. Empty, and logged, when there is none.
std::string AddressOf(const std::string& route);

// For makers: the address before that of every route, "https://host/prod/Bowling/", and that of the match
// server; or what a server has printed. From then on nothing else changes them, unless it is the game's own
// server.
void UseServer(const std::string& urlPrefix, const std::string& matchServer);
std::string OwnAddress();   // the one found at the start, without its key
inline bool encrypt = true; // whether what the match server gets is scrambled

std::string AddressOn(std::string_view path); // of the game server
// The same path on the game server, with its key: whatever host a server names, the player has named this
// one.
std::string WithKey(std::string url);
std::string MatchServer(); // the address of its socket
engine::HttpHeaders Headers();

// For requests and their transfers. Counts from a random start, since the server keeps answers by them.
int NewNumber();

}
