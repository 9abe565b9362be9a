#include "game/core/providers/SysInfo.h"

#include "common/rules/DeviceIds.h"
#include "engine/assets/Assets.h"
#include "engine/base/Culture.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/SavedFile.h"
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

constexpr const char* kKeyInSettings = "guid"; // of the settings, while there is no room for the key's files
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

// Of the copy alone: the first file may come from another device. The second line tells whether a character
// is wrong. Its tab is in no key, should the line's end be damaged.
std::string SumOf(const std::string& key) {
    return engine::ToHex(engine::Digest(engine::DigestKind::Sha256, "check " + key)).substr(0, 16);
}
std::string WithSum(const std::string& key) { return engine::Concat(key, "\n\t", SumOf(key), '\n'); }

struct KeptKey {
    std::string key; // empty when it isn't one
    std::string sum;

    bool IsConfirmedBy(const KeptKey& other) const {
        if (key.empty()) return false;
        const std::string right = SumOf(key);
        return sum == right || other.sum == right || other.key == key;
    }
};

KeptKey ReadKey(const fs::path& file) {
    const std::string text = engine::ReadFile(file, kLongest).value_or("");
    const std::size_t end = text.find('\n');
    KeptKey kept{text.substr(0, end)};
    if (end == text.npos || !std::ranges::all_of(kept.key, [](char c) { return c >= ' ' && c <= '~'; }))
        return {};
    if (text.size() > end + 2) kept.sum = text.substr(end + 2, text.size() - end - 3);
    return kept;
}

// Whether one is the other with a wrong character or some. Two keys have next to nothing in common.
bool IsDamaged(const std::string& key, const std::string& other) {
    std::size_t common = 0;
    for (std::size_t i = 0; i < std::min(key.size(), other.size()); i++) common += key[i] == other[i];
    return common > other.size() / 2;
}

// Empty when there is none, or none that is sure to be right.
std::string FindKey() {
    const KeptKey kept = ReadKey(KeyFile()), copy = ReadKey(KeyCopy());
    if (kept.IsConfirmedBy(copy)) return kept.key;
    // The player may have brought the key of another device.
    if (!kept.key.empty() && kept.sum.empty() && !IsDamaged(kept.key, copy.key)) return kept.key;
    return copy.IsConfirmedBy(kept) ? copy.key : "";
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

bool Keep(const std::string& key, const fs::path& file, const std::string& text) {
    std::error_code fault;
    if (engine::ReadSavedFile(file, fault, kLongest) == text) return true;
    if (fault) return false; // there may be another key in it
    const std::string there = ReadKey(file).key;
    if (there != key) MoveAside(file, there.empty() || IsDamaged(there, key) ? ".damaged" : ".former");
    return engine::WriteSecretFile(file, text);
}

// Whoever has it is this player on every server: it never leaves these files.
std::string Key() {
    using namespace engine;
    std::string key = FindKey();
    if (key.empty()) key = Settings::GetString(kKeyInSettings);
    if (key.empty()) {
        const bool isLost = KeyNumber() > 0 && HasProgress();
        if (isLost || IsThere(KeyFile()) || IsThere(KeyCopy())) return key; // the player is asked first
        key = NewKey();
        Settings::SetInt(kKeysBegun, KeyNumber() + 1);
    } else if (KeyNumber() == 0) { // it comes from elsewhere
        Settings::SetInt(kKeysBegun, 1);
    }
    hadProgress.reset();
    // Where there is no room for it, the settings keep it until there is.
    const bool isKept = Keep(key, KeyFile(), key + '\n');
    if (Keep(key, KeyCopy(), WithSum(key)) || isKept)
        Settings::Remove(kKeyInSettings);
    else
        Settings::SetString(kKeyInSettings, key);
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

bool IsKeyKept() { return IsThere(KeyFile()) || IsThere(KeyCopy()); }

bool KeepsKey() {
    Key();
    return IsKeyKept() || engine::Settings::Save();
}

bool GiveUpKey() {
    if (!MoveAside(KeyFile(), ".damaged") || !MoveAside(KeyCopy(), ".damaged")) return false;
    hadProgress = false;
    return true;
}

int KeyNumber() { return engine::Settings::GetInt(kKeysBegun); }
void LookForProgress() { hadProgress = IsThere(KeyCopy().parent_path()); }

}
