#include "game/core/providers/SysInfo.h"

#include "engine/base/Culture.h"

#include <algorithm>

namespace game::SysInfo {

namespace {

// The first of these variables that is set counts.
std::string DeviceLanguage() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* language = std::getenv(name);
        if (language && *language) return language;
    }
    return "";
}

std::string CountryOfLanguage(const std::string& language) {
    const std::size_t underscore = language.find('_');
    if (underscore == language.npos) return "";
    const std::string code = language.substr(underscore + 1, 2);
    const auto isLetter = [](char letter) { return letter >= 'A' && letter <= 'Z'; };
    return code.size() == 2 && std::ranges::all_of(code, isLetter) ? code : "";
}

}

std::string DeviceCountry() {
    const std::string country = CountryOfLanguage(DeviceLanguage());
    return country.empty() ? engine::Culture::ClockCountry() : country;
}

}
