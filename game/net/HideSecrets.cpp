#include "game/net/HideSecrets.h"

namespace game {

std::string HideSecrets(std::string json) {
    for (std::string_view key : {"\"token\":\"", "\"deviceId\":\"", "\"deviceInfo\":\""}) {
        for (std::size_t at = 0; (at = json.find(key, at)) != json.npos;) {
            at += key.size();
            const std::size_t end = json.find('"', at); // neither holds a quote
            json.replace(at, end == json.npos ? json.npos : end - at, "...");
        }
    }
    return json;
}

}
