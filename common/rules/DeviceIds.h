// Guests sign in by their device. Each game has a secret key, and makes another id from it for each server.
// So no server can sign in elsewhere with the ids that it knows.
#pragma once
#include <string>
#include <string_view>

namespace game {

// `server`: the digest of its TLS key, "sha256//…", as it stands in its address; empty for a server that only
// this machine can reach. `keyDigest`: SHA-256 of the player's key, in hex.
std::string DeviceIdFor(std::string_view server, std::string_view keyDigest);

}
