#include "game/core/providers/PlayerKey.h"

#include "common/rules/DeviceIds.h"
#include "engine/assets/Assets.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"

#include <algorithm>
#include <random>

namespace game::SysInfo {

namespace fs = std::filesystem;

namespace {

// Names in the settings.
constexpr const char* kKeyInSettings = "guid"; // has the key while there is no room for its files
constexpr const char* kKeysBegun = "keys_begun";

constexpr std::size_t kLongestFile = 200;

fs::path KeyFile() { return engine::Assets::WritableFolder() / "player.key"; }
// Lies with the progress of the player's own server: whoever deletes that and the key file begins anew.
fs::path KeyCopy() { return engine::Assets::WritableFolder() / "server" / "player.key"; }

bool IsThere(const fs::path& file) {
    std::error_code error;
    return fs::symlink_status(file, error).type() != fs::file_type::not_found;
}

// What LookForProgress has found. Empty before that, and once there is a key: then the folder itself tells.
std::optional<bool> hadProgress;
bool HasProgress() { return hadProgress.value_or(IsThere(KeyCopy().parent_path())); }

// The key file is "KEY\n", so that players can put another device's key there. The copy is
// "KEY\n\tCHECKSUM\n": the checksum tells which file is right when they differ. No key has a tab; so the two
// lines can't pass for one key when the line's end between them is damaged.
std::string ChecksumOf(const std::string& key) {
    return engine::ToHex(engine::Digest(engine::DigestKind::Sha256, "check " + key)).substr(0, 16);
}
std::string TextOfKeyFile(const std::string& key) { return key + '\n'; }
std::string TextOfCopy(const std::string& key) { return engine::Concat(key, "\n\t", ChecksumOf(key), '\n'); }

struct KeptKey {
    std::string key; // empty when the file has none
    std::string checksum;

    // Whether the key is surely right, as either checksum or the other key says.
    bool IsConfirmedBy(const KeptKey& other) const {
        if (key.empty()) return false;
        const std::string right = ChecksumOf(key);
        return checksum == right || other.checksum == right || other.key == key;
    }
};

KeptKey ReadKey(const fs::path& file) {
    const std::string text = engine::ReadFile(file, kLongestFile).value_or("");
    const std::size_t end = text.find('\n');
    if (end == text.npos) return {};
    KeptKey kept{text.substr(0, end)};
    const auto isPrintable = [](char c) { return c >= ' ' && c <= '~'; };
    if (!std::ranges::all_of(kept.key, isPrintable)) return {};
    const std::size_t checksumBegins = end + 2; // after the tab
    if (text.size() > checksumBegins)
        kept.checksum = text.substr(checksumBegins, text.size() - 1 - checksumBegins);
    return kept;
}

// Whether `text` is this key with some wrong characters. Two different keys have hardly one in common.
bool IsDamagedFormOf(const std::string& key, const std::string& text) {
    std::size_t common = 0;
    for (std::size_t i = 0; i < std::min(text.size(), key.size()); i++)
        if (text[i] == key[i]) common++;
    return common > key.size() / 2;
}

// Empty when there is none, or none that is surely right.
std::string FindKey() {
    const KeptKey kept = ReadKey(KeyFile()), copy = ReadKey(KeyCopy());
    if (kept.IsConfirmedBy(copy)) return kept.key;
    const bool isFromOtherDevice =
        !kept.key.empty() && kept.checksum.empty() && !IsDamagedFormOf(copy.key, kept.key);
    if (isFromOtherDevice) return kept.key;
    return copy.IsConfirmedBy(kept) ? copy.key : "";
}

std::string NewKey() {
    std::random_device random;
    std::string bytes;
    while (bytes.size() < 16) bytes += char(random());
    return engine::ToBase64(bytes);
}

// Renames the file, if there is one, to the first free name such as "player.key.damaged1".
bool MoveAside(const fs::path& file, const char* ending) {
    std::error_code error;
    for (int number = 1; IsThere(file) && !error; number++) {
        fs::path aside = file;
        aside += engine::Concat(ending, number);
        if (!IsThere(aside)) fs::rename(file, aside, error);
    }
    return !error;
}

// Writes `text`, which has the key, unless the file is so already. Whatever else was in it is kept aside.
bool WriteKeyTo(const fs::path& file, const std::string& key, const std::string& text) {
    std::error_code fault;
    if (engine::ReadSavedFile(file, fault, kLongestFile) == text) return true;
    if (fault) return false; // there may be another key in it
    const std::string there = ReadKey(file).key;
    const bool isDamaged = there.empty() || IsDamagedFormOf(key, there);
    if (there != key) MoveAside(file, isDamaged ? ".damaged" : ".former");
    return engine::WriteSecretFile(file, text);
}

// One file is enough. Without room for either, the settings have the key until there is room again.
void WriteKey(const std::string& key) {
    namespace Settings = engine::Settings;
    const bool isInKeyFile = WriteKeyTo(KeyFile(), key, TextOfKeyFile(key));
    const bool isInCopy = WriteKeyTo(KeyCopy(), key, TextOfCopy(key));
    if (isInKeyFile || isInCopy)
        Settings::Remove(kKeyInSettings);
    else
        Settings::SetString(kKeyInSettings, key);
    Settings::Save();
}

// Finds the key, or makes the first one, and writes it wherever it is missing. Empty when the key is lost.
// Whoever has it is this player on every server: it never leaves this device.
std::string FindOrMakeKey() {
    namespace Settings = engine::Settings;
    std::string key = FindKey();
    if (key.empty()) key = Settings::GetString(kKeyInSettings);
    if (key.empty()) {
        const bool isMissing = KeyNumber() > 0 && HasProgress();
        if (isMissing || HasKeyFile()) return ""; // a file that is there is damaged
        key = NewKey();
        Settings::SetInt(kKeysBegun, KeyNumber() + 1);
    } else if (KeyNumber() == 0) { // the key is from another device, or the settings are new
        Settings::SetInt(kKeysBegun, 1);
    }
    hadProgress.reset();
    WriteKey(key);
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
    return LostKey{KeyFile().string(), !IsThere(KeyFile())};
}

bool HasKeyFile() { return IsThere(KeyFile()) || IsThere(KeyCopy()); }

bool SaveKey() {
    FindOrMakeKey();
    return HasKeyFile() || engine::Settings::Save();
}

bool GiveUpKey() {
    if (!MoveAside(KeyFile(), ".damaged") || !MoveAside(KeyCopy(), ".damaged")) return false;
    hadProgress = false;
    return true;
}

int KeyNumber() { return engine::Settings::GetInt(kKeysBegun); }
void LookForProgress() { hadProgress = IsThere(KeyCopy().parent_path()); }

}
