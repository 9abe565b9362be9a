#include "game/net/HideSecrets.h"

namespace game {

std::string HideSecrets(std::string json) {
    for (std::string_view key : {"\"token\":\"", "\"deviceId\":\"", "\"deviceInfo\":\"", "\"receipt\":\"",
                                 "\"iosReceipt\":\"", "\"purchaseToken\":\""}) {
        std::string shown;
        std::size_t copied = 0;
        for (std::size_t at = 0; (at = json.find(key, at)) != json.npos;) {
            at += key.size();
            shown.append(json, copied, at - copied).append("...");
            while (at < json.size() && json[at] != '"') at += json[at] == '\\' ? 2 : 1;
            copied = at = std::min(at, json.size());
        }
        if (copied > 0) json = shown.append(json, copied);
    }
    return json;
}

}
