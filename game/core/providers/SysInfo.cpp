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
constexpr const char* kKeysBegun = "keys_begun";
constexpr std::size_t kLongest = 200;

fs::path KeyFile() { return engine::Assets::WritableFolder() / "player.key"; }
// With the progress at home, so that whoever deletes both begins anew, and nobody else does.
fs::path KeyCopy() { return engine::Assets::WritableFolder() / "server" / "player.key"; }

bool IsThere(const fs::path& file) {
    std::error_code error;
    return fs::symlink_status(file, error).type() != fs::file_type::not_found;
}

std::optional<bool> hadProgress; // when the game was started, until there is a key
bool HasProgress() { return hadProgress.value_or(IsThere(KeyCopy().parent_path())); }

// The second line tells whether a character is wrong. Its tab is in no key, should the line's end be damaged.
std::string TextOf(const std::string& key) {
    const std::string sum = engine::ToHex(engine::Digest(engine::DigestKind::Sha256, "check " + key));
    return engine::Concat(key, "\n\t", sum.substr(0, 16), '\n');
}

// Empty when it can't be read, or isn't one.
std::string ReadKey(const fs::path& file) {
    const std::string text = engine::ReadFile(file, kLongest).value_or("");
    const std::string key = text.substr(0, text.find('\n'));
    const bool isEarlier = text == key + '\n'; // which had no second line
    const bool isWhole = !key.empty() && (isEarlier || text == TextOf(key)) &&
                         std::ranges::all_of(key, [](char c) { return c >= ' ' && c <= '~'; });
    return isWhole ? key : "";
}

std::string NewKey() {
    std::random_device random;
    std::string bytes;
    while (bytes.size() < 16) bytes += char(random());
    return engine::ToBase64(bytes);
}

bool MoveAside(const fs::path& file, const char* ending) {
    std::error_code error;
    for (int number = 1; IsThere(file) && !error; number++) {
        fs::path aside = file;
        aside += engine::Concat(ending, number);
        if (!IsThere(aside)) fs::rename(file, aside, error);
    }
    return !error;
}

bool Keep(const std::string& key, const fs::path& file) {
    if (engine::ReadFile(file, kLongest) == TextOf(key)) return true;
    const std::string there = ReadKey(file);
    if (there != key) MoveAside(file, there.empty() ? ".damaged" : ".former");
    return engine::WriteSecretFile(file, TextOf(key));
}

// Whoever has it is this player on every server: it never leaves these files.
std::string Key() {
    using namespace engine;
    std::string key = ReadKey(KeyFile());
    if (key.empty()) key = ReadKey(KeyCopy());
    if (key.empty()) key = Settings::GetString(kFormerKey);
    if (key.empty()) {
        const bool isLost = KeyNumber() > 0 && HasProgress();
        if (isLost || IsThere(KeyFile()) || IsThere(KeyCopy())) return key; // the player is asked first
        key = NewKey();
        Settings::SetInt(kKeysBegun, KeyNumber() + 1);
    } else if (KeyNumber() == 0) { // it comes from an earlier version, or from elsewhere
        Settings::SetInt(kKeysBegun, 1);
    }
    hadProgress.reset();
    // Where there is no room for it, the settings keep it until there is.
    const bool isKept = Keep(key, KeyFile());
    if (Keep(key, KeyCopy()) || isKept)
        Settings::Remove(kFormerKey);
    else
        Settings::SetString(kFormerKey, key);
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
    return LostKey{KeyFile().string(), !IsThere(KeyFile())};
}

bool GiveUpKey() {
    if (!MoveAside(KeyFile(), ".damaged") || !MoveAside(KeyCopy(), ".damaged")) return false;
    hadProgress = false;
    return true;
}

int KeyNumber() { return engine::Settings::GetInt(kKeysBegun); }
void LookForProgress() { hadProgress = IsThere(KeyCopy().parent_path()); }

}
