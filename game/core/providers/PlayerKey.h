// The id by which servers know this device's player again. It comes from a secret key, which the game makes
// at its first start and keeps in two files.
#pragma once
#include <optional>
#include <string>

namespace game::SysInfo {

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
std::optional<LostKey> FindLostKey(); // like deviceId, makes the first key and mends files
bool GiveUpKey(); // lets the game make a new key; false if the damaged files can't be moved aside

bool HasKeyFile();
bool SaveKey(); // in its files, or else in the settings; false if there is no room for either

// How many keys this device has had. What was saved under an earlier number belongs to another account.
int KeyNumber();
// Notes whether there is progress. Call it before the player's own server starts, which makes the folder for
// it: without that folder and without a key, the player is new, and the key isn't lost.
void LookForProgress();

}
