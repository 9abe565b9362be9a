#include "game/net/HideSecrets.h"

namespace game {

namespace {

// Where the text ends that begins at `place`: at its closing quote or, if that is missing, at the very end.
std::size_t EndOfText(const std::string& json, std::size_t place) {
    while (place < json.size() && json[place] != '"') place += json[place] == '\\' ? 2 : 1;
    return std::min(place, json.size());
}

std::string HideValuesOf(std::string_view key, std::string json) {
    std::string shown;
    std::size_t copied = 0; // how much of `json` is in `shown`
    for (std::size_t found = json.find(key); found != json.npos; found = json.find(key, copied)) {
        const std::size_t value = found + key.size();
        shown.append(json, copied, value - copied).append("...");
        copied = EndOfText(json, value);
    }
    return copied == 0 ? json : shown.append(json, copied);
}

}

// Game and server write JSON without spaces (engine::WriteJson).
std::string HideSecrets(std::string json) {
    for (const char* key : {"\"token\":\"", "\"deviceId\":\"", "\"deviceInfo\":\"", "\"receipt\":\"",
                            "\"iosReceipt\":\"", "\"purchaseToken\":\""})
        json = HideValuesOf(key, std::move(json));
    return json;
}

}
