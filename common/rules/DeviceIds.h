// By what servers know a device: a digest of the player's key that is made for one of them. What a server
// hears opens nothing at another one.
#pragma once
#include <string>
#include <string_view>

namespace game {

// `keyDigest`: SHA-256 of the key, in hex. `server`: as its address tells them apart, such as "sha256//…" of
// its TLS key; empty for one that only this machine can reach.
std::string DeviceIdFor(std::string_view server, std::string_view keyDigest);

}
