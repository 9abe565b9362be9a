// What servers are told about this device: platform, version, country, and an id by which they know its
// player again. The id comes from a secret key, which the game makes at its first start and keeps in two
// files.
#pragma once
#include <optional>
#include <string>

namespace game::SysInfo {

// Servers know the desktop as this platform and this shop.
inline std::string platform() { return "android"; }
inline std::string Channel() { return "google"; }

// The id for this server; each server gets another one (DeviceIdFor). Session::DeviceId() is the id for the
// server in use. Makes the key if the game has never had one, and mends a damaged file by the other one.
// Empty when the key is lost.
std::string deviceId(std::string_view server);

// The key is lost when both files are damaged, or missing although there is progress. A new key would be
// another account, so that the player is asked first.
struct LostKey {
    std::string file; // where the player can put it back
    bool isMissing = false;
};
std::optional<LostKey> FindLostKey();
bool GiveUpKey(); // lets the game make a new key; false if the damaged files can't be moved aside

bool HasKeyFile();
bool SaveKey(); // in its files, or else in the settings; false if there is no room for either

// How many keys this device has had. What was saved under an earlier number belongs to another account.
int KeyNumber();
// Notes whether there is progress. Call it before the player's own server starts, which makes the folder for
// it: without that folder and without a key, the player is new, and the key isn't lost.
void LookForProgress();

inline std::string version = "1.1.4"; // a server may refuse it, and ask for a newer one
inline const std::string productName = "Lanecrest", appPackage = "org.lanecrest.game";

std::string DeviceCountry(); // "GB" for the language "en_GB.UTF-8", or else by the time zone; may be empty
inline std::string country = DeviceCountry(); // until the server tells a better one

}
