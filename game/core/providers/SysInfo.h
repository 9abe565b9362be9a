// The device as the servers know it.
#pragma once
#include <string>

namespace game::SysInfo {

// The one answer to every question about the platform; the desktop counts as this one.
inline std::string platform() { return "android"; }
inline std::string Channel() { return "google"; }

// Whoever has it plays this device's guest. Made on the first call, and kept in a file of its own.
std::string deviceId();
// That file, when it is there but holds no key: a new one would be another account. Else empty.
std::string UnreadableKey();
bool PutKeyAside(); // so that there can be a new one; false: the file can't be moved

inline std::string version = "1.0.0"; // the server may ask for a newer one
inline const std::string productName = "Lanecrest", appPackage = "org.lanecrest.game";

std::string DeviceCountry(); // of its language, "GB" of "en_GB.UTF-8", or else its clock; may be empty
inline std::string country = DeviceCountry(); // until the server knows better

}
