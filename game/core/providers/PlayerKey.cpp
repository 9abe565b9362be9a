#include "game/core/providers/PlayerKey.h"

#include "common/rules/DeviceIds.h"
#include "engine/base/Digest.h"
#include "engine/base/Settings.h"
#include "game/core/providers/KeyFiles.h"

#include <random>

namespace game::SysInfo {

namespace Settings = engine::Settings;

namespace {

// Names in the settings.
constexpr const char* kKeyInSettings = "guid"; // has the key while there is no room for its files
constexpr const char* kKeysBegun = "keys_begun";

// What LookForProgress has found. Empty before that, and once there is a key: then the folder itself tells.
std::optional<bool> hadProgress;
bool IsProgressThere() { return KeyFiles::IsThere(KeyFiles::Copy().parent_path()); }

std::string NewKey() {
    std::random_device random;
    std::string bytes;
    while (bytes.size() < 16) bytes += char(random());
    return engine::ToBase64(bytes);
}

// Without room for the files, the settings have the key until there is room again.
void KeepKey(const std::string& key) {
    if (KeyFiles::WriteKey(key))
        Settings::Remove(kKeyInSettings);
    else
        Settings::SetString(kKeyInSettings, key);
    Settings::Save();
}

// Finds the key, or makes the first one, and writes it wherever it is missing. Empty when the key is lost.
// Whoever has it is this player on every server: it never leaves this device.
std::string FindOrMakeKey() {
    std::string key = KeyFiles::FindKey();
    if (key.empty()) key = Settings::GetString(kKeyInSettings);
    if (key.empty()) {
        const bool isMissing = KeyNumber() > 0 && hadProgress.value_or(IsProgressThere());
        if (isMissing || HasKeyFile()) return ""; // a file that is there is damaged
        key = NewKey();
        Settings::SetInt(kKeysBegun, KeyNumber() + 1);
    } else if (KeyNumber() == 0) { // the key is from another device, or the settings are new
        Settings::SetInt(kKeysBegun, 1);
    }
    hadProgress.reset();
    KeepKey(key);
    return key;
}

}

std::string deviceId(std::string_view server) {
    const std::string key = FindOrMakeKey();
    if (key.empty()) return {};
    return DeviceIdFor(server, engine::ToHex(engine::Digest(engine::DigestKind::Sha256, key)));
}

std::optional<LostKey> FindLostKey() {
    if (!FindOrMakeKey().empty()) return {};
    return LostKey{KeyFiles::File().string(), !KeyFiles::IsThere(KeyFiles::File())};
}

bool HasKeyFile() { return KeyFiles::IsThere(KeyFiles::File()) || KeyFiles::IsThere(KeyFiles::Copy()); }

bool SaveKey() {
    FindOrMakeKey(); // writes it, too
    return HasKeyFile() || Settings::Save();
}

bool GiveUpKey() {
    if (!KeyFiles::MoveDamagedAside()) return false;
    hadProgress = false; // a new key is made then
    return true;
}

int KeyNumber() { return Settings::GetInt(kKeysBegun); }
void LookForProgress() { hadProgress = IsProgressThere(); }

}
