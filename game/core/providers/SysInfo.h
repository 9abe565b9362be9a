// The device as the servers know it.
#pragma once
#include <optional>
#include <string>

namespace game::SysInfo {

// The one answer to every question about the platform; the desktop counts as this one.
inline std::string platform() { return "android"; }
inline std::string Channel() { return "google"; }

// By what this server knows the device's guest, see DeviceIdFor; Session::DeviceId is that for the one in
// use. It comes from a key that is made on the first call and kept in two files, which mend each other. Empty
// when both are damaged.
std::string deviceId(std::string_view server);
// Empty unless there is a key that can't be read: a new one would be another account.
struct LostKey {
    std::string file;
    bool isMissing = false;
};
std::optional<LostKey> FindLostKey();
bool IsKeyKept(); // in a file of its own
bool KeepsKey();  // tries to, there or in the settings
bool GiveUpKey(); // so that there can be a new one; false: the file can't be moved aside
// How many keys have begun here. What was noted with an earlier one belongs to another account.
int KeyNumber();
// Before the player's own server makes its folder: without one, and without a key, somebody begins anew.
void LookForProgress();

inline std::string version = "1.1.3"; // the server may ask for a newer one
inline const std::string productName = "Lanecrest", appPackage = "org.lanecrest.game";

std::string DeviceCountry(); // of its language, "GB" of "en_GB.UTF-8", or else its clock; may be empty
inline std::string country = DeviceCountry(); // until the server knows better

}
