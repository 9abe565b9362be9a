#include "game/core/providers/SysInfo.h"

#include "common/rules/DeviceIds.h"
#include "engine/assets/Assets.h"
#include "engine/base/Culture.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/SecretFile.h"
#include "engine/base/Settings.h"

#include <algorithm>
#include <random>

namespace game::SysInfo {

namespace fs = std::filesystem;

std::string DeviceCountry() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const std::string_view language = std::getenv(name) ? std::getenv(name) : "";
        if (language.empty()) continue;
        const std::size_t place = language.find('_');
        const std::string_view code = language.substr(std::min(language.size(), place + 1), 2);
        const auto isLetter = [](char letter) { return letter >= 'A' && letter <= 'Z'; };
        if (place != language.npos && code.size() == 2 && std::ranges::all_of(code, isLetter))
            return std::string(code);
        break;
    }
    return engine::Culture::ClockCountry();
}

namespace {

constexpr const char* kFormerKey = "guid"; // of the settings, where it was kept before
constexpr const char* kHasKey = "hasKey";  // of the settings too: there is one, and it mustn't get lost
constexpr std::size_t kLongest = 100;

fs::path KeyFile() { return engine::Assets::WritableFolder() / "player.key"; }

bool IsThere() {
    std::error_code error;
    const fs::file_status status = fs::symlink_status(KeyFile(), error);
    return status.type() != fs::file_type::not_found;
}

// Empty when it can't be read, or isn't one.
std::string ReadKey() {
    std::string key = engine::ReadFile(KeyFile(), kLongest).value_or("");
    bool isWhole = key.ends_with('\n'); // it was written last
    while (!key.empty() && key.back() == '\n') key.pop_back();
    isWhole = isWhole && std::ranges::all_of(key, [](char c) { return c >= ' ' && c <= '~'; });
    return isWhole ? key : "";
}

std::string NewKey() {
    std::random_device random;
    std::string bytes;
    while (bytes.size() < 16) bytes += char(random());
    return engine::ToBase64(bytes);
}

// Whoever has it is this player on every server: it never leaves this file.
std::string Key() {
    using namespace engine;
    const bool isThere = IsThere();
    std::string key = isThere ? ReadKey() : "";
    if (key.empty()) {
        key = Settings::GetString(kFormerKey);
        if (isThere || (key.empty() && Settings::Has(kHasKey))) return key; // the player is asked first
        if (key.empty()) key = NewKey();
        // Where there is no room for it, the settings keep it until there is.
        if (WriteSecretFile(KeyFile(), key + '\n'))
            Settings::Remove(kFormerKey);
        else
            Settings::SetString(kFormerKey, key);
    } else if (Settings::Has(kHasKey)) {
        return key;
    }
    Settings::SetInt(kHasKey, 1);
    Settings::Save();
    return key;
}

}

std::string deviceId(std::string_view server) {
    const std::string key = Key();
    if (key.empty()) return {};
    return DeviceIdFor(server, engine::ToHex(engine::Digest(engine::DigestKind::Sha256, key)));
}

std::optional<LostKey> FindLostKey() {
    if (!Key().empty()) return {};
    return LostKey{KeyFile().string(), !IsThere()};
}

bool GiveUpKey() {
    std::error_code error;
    for (int number = 1; IsThere(); number++) {
        fs::path aside = KeyFile();
        aside += engine::Concat(".damaged", number);
        if (fs::exists(aside, error)) continue;
        fs::rename(KeyFile(), aside, error);
        if (error) return false;
    }
    engine::Settings::Remove(kHasKey);
    return true;
}

}
