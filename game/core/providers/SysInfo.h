// What servers are told about this device: platform, version and country. PlayerKey.h has its id.
#pragma once
#include <string>

namespace game::SysInfo {

// Servers know the desktop as this platform and this shop.
inline std::string platform() { return "android"; }
inline std::string Channel() { return "google"; }

inline std::string version = "1.1.4"; // a server may refuse it, and ask for a newer one
inline const std::string productName = "Lanecrest", appPackage = "org.lanecrest.game";

std::string DeviceCountry(); // "GB" for the language "en_GB.UTF-8", or else by the time zone; may be empty
// Until the server tells a better one. This runs before main(), where DeviceCountry only needs the system.
inline std::string country = DeviceCountry();

}
