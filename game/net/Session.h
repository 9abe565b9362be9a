// The servers that the game plays on, their addresses, and what each request tells them of who sends it.
// There are two, the game server and the match server, which run together.
#pragma once
#include "engine/net/Http.h"

#include <functional>
#include <map>

namespace game::Session {

// ---- which servers, as the program (app/Servers) finds or is told them
// The game server's address without a path, "http://127.0.0.1:7421"; empty until it is found. It may end in
// the server's key, see engine::PinnedUrl.
inline std::string server;
// What the player has given as the server's address; empty for their own server. If it is no address,
// `server` stays empty.
inline std::string named;
inline bool hasOtherKey = false; // whether another server than the named one has answered last

// Looks for the server again when it can't be reached, and sets `server` some frames later: a server on this
// device ends with the game that runs it, and another game then runs a new one.
inline std::function<void()> findServer = [] {};

// Whether others can play there too. If not, nothing is offered that needs them, or the makers.
bool IsShared();

// For makers, who try out other servers: the prefix of all routes' addresses, "https://host/prod/Bowling/",
// and the match server's address. While it isn't the game's own server, findServer does nothing.
void UseServer(const std::string& urlPrefix, const std::string& matchServer);
std::string OwnAddress(); // of the game's own server, also while another one is used; without its key

// ---- who plays
inline std::string token; // of the sign-in; empty until then, and after a restart
std::string DeviceId();   // by which this server knows the device; others know it by another one
// Each server has its own accounts. What the device remembers of one is saved under a key that begins with
// this. Empty for the player's own server, as the one below.
std::string AccountMark();
// The server's address, to be shown beside what it says: players must be able to tell somebody else's words
// from the game's own.
std::string Stranger();

// ---- addresses
inline std::map<std::string, std::string> routeDict; // of all routes, as the server's configuration says
// The address of a route or, if it begins with '/', of that path below the routes' prefix; WebRequest adds
// the server's key. Empty, and logged, if there is none.
std::string AddressOf(const std::string& route);
// The address of a path on the game server, with its key. Of a whole address, only the path counts: servers
// name some too, but the player has chosen this host.
std::string WithKey(std::string url);
std::string MatchServer(); // the address of its web socket; empty while `server` is

// ---- what requests need
inline bool encrypt = true; // whether what the match server gets is scrambled
engine::HttpHeaders Headers();
// A number for a request, or for one try to send it. The first is random: the server keeps answers by these
// numbers, also those from before a restart.
int NewNumber();
bool IsBefore(int number, int other); // whether NewNumber() has given out `number` earlier than `other`

}
