// What a game asks before anybody signs in: where the servers are, what they tell everybody, and from which
// country it asks. Also how servers list the files that games keep.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct GameBulletin {
    std::string title, content, sign; // sign: who has written it
    FIELDS(title, content, sign)
};

struct ServerConfigRequest {
    std::string language, platform, branch, country, deviceId, version; // version: of the game
    FIELDS(language, platform, branch, country, deviceId, version)
};

struct ServerConfig {
    std::map<std::string, std::string> routeDict; // the address for each kind of request, by its route's name
    std::string version;                          // the newest of the game; older ones must be updated
    bool pauseServer = false;                     // nobody can play now
    std::optional<GameBulletin> pauseServerBulletin, gameBulletin;
    std::string country;
    // The server knows devices by the ids of DeviceIdFor (common/rules). Others would take a known device for
    // a new one.
    bool knowsDeviceIds = false;
    bool beginsAccount = false; // the server doesn't know this device: a guest would begin a new account
    FIELDS(routeDict, version, pauseServer, pauseServerBulletin, gameBulletin, country, knowsDeviceIds,
           beginsAccount)
};

// The answer of a service that finds out where an address is. The game only needs the country.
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
