// The device as the servers know it.
#pragma once
#include <optional>
#include <string>

namespace game::SysInfo {

// The one answer to every question about the platform; the desktop counts as this one.
inline std::string platform() { return "android"; }
inline std::string Channel() { return "google"; }

// Whoever has it plays this device's guest. Made on the first call, and kept in a file of its own.
std::string deviceId();
// Empty unless that file holds no key, or has gone since this device has played: a new one would be another
// account.
struct LostKey {
    std::string file;
    bool isMissing = false;
};
std::optional<LostKey> FindLostKey();
bool GiveUpKey(); // so that there can be a new one; false: the file can't be moved aside

inline std::string version = "1.0.0"; // the server may ask for a newer one
inline const std::string productName = "Lanecrest", appPackage = "org.lanecrest.game";

std::string DeviceCountry(); // of its language, "GB" of "en_GB.UTF-8", or else its clock; may be empty
inline std::string country = DeviceCountry(); // until the server knows better

}
