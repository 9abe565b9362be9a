#include "game/core/providers/SysInfo.h"

#include "engine/base/Digest.h"
#include "engine/base/Settings.h"

#include <random>

namespace game::SysInfo {

std::string DeviceCountry() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const std::string_view language = std::getenv(name) ? std::getenv(name) : "";
        if (language.empty()) continue;
        const std::size_t place = language.find('_');
        const std::string_view code = language.substr(std::min(language.size(), place + 1), 2);
        const auto isLetter = [](char letter) { return letter >= 'A' && letter <= 'Z'; };
        return place != language.npos && code.size() == 2 && std::ranges::all_of(code, isLetter)
                   ? std::string(code)
                   : "";
    }
    return "";
}

std::string deviceId() {
    std::string id = engine::Settings::GetString("guid");
    if (!id.empty()) return id;
    std::random_device random;
    std::string bytes;
    while (bytes.size() < 16) bytes += char(random());
    id = engine::ToBase64(bytes);
    engine::Settings::SetString("guid", id);
    engine::Settings::Save();
    return id;
}

}
