#include "game/net/HideSecrets.h"

namespace game {

std::string HideSecrets(std::string json) {
    for (std::string_view key : {"\"token\":\"", "\"deviceId\":\"", "\"deviceInfo\":\"", "\"receipt\":\"",
                                 "\"iosReceipt\":\"", "\"purchaseToken\":\""}) {
        for (std::size_t at = 0; (at = json.find(key, at)) != json.npos;) {
            at += key.size();
            std::size_t end = at;
            while (end < json.size() && json[end] != '"') end += json[end] == '\\' ? 2 : 1;
            json.replace(at, end - at, "...");
        }
    }
    return json;
}

}
