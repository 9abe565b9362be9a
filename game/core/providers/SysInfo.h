// The device as the servers know it.
#pragma once
#include <string>

namespace game::SysInfo {

// The one answer to every question about the platform; the desktop counts as this one.
inline std::string platform() { return "android"; }
inline std::string Channel() { return "google"; }
std::string deviceId(); // made on the first call and kept with the settings

inline std::string version = "1.0.0"; // the server may ask for a newer one
inline const std::string productName = "Lanecrest", appPackage = "org.lanecrest.game";

std::string DeviceCountry(); // as its language is set: "GB" of "en_GB.UTF-8"; empty when that names none
inline std::string country = DeviceCountry(); // until the server knows better

}
