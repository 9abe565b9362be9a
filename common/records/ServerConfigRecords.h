// Where the servers are and what they tell everybody.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct GameBulletin {
    std::string title, content, sign;
    FIELDS(title, content, sign)
};

struct ServerConfigRequest {
    std::string language, platform, branch, country, deviceId, version;
    FIELDS(language, platform, branch, country, deviceId, version)
};

struct ServerConfig {
    std::map<std::string, std::string> routeDict; // addresses by route key
    std::string version;
    bool pauseServer = false;
    std::optional<GameBulletin> pauseServerBulletin, gameBulletin;
    std::string country;
    bool knowsDeviceIds = false; // of DeviceIdFor; else it would begin another account for a known device
    bool beginsAccount = false;  // a guest with this device's id would be a new player
    FIELDS(routeDict, version, pauseServer, pauseServerBulletin, gameBulletin, country, knowsDeviceIds,
           beginsAccount)
};

struct CountryCodeData {
    std::vector<std::int64_t> range;
    std::string country, region, eu, timezone, city;
    std::vector<float> ll;
    int metro = 0, area = 0;
    std::string ip;
    FIELDS(range, country, region, eu, timezone, city, ll, metro, area, ip)
};

struct CountryCodeResponse {
    int status = 0;
    std::optional<CountryCodeData> data;
    FIELDS(status, data)
};

// A file that the game keeps as the server has it.
struct GameConfig {
    std::string file, md5, url;
    FIELDS(file, md5, url)
};
using GameResource = GameConfig;

}
