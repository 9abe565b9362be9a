#include "game/core/providers/KeyFiles.h"

#include "engine/assets/Assets.h"
#include "engine/base/Concat.h"
#include "engine/base/Digest.h"
#include "engine/base/Files.h"

#include <algorithm>

namespace game::KeyFiles {

namespace fs = std::filesystem;

fs::path File() { return engine::Assets::WritableFolder() / "player.key"; }
fs::path Copy() { return engine::Assets::WritableFolder() / "server" / "player.key"; }

bool IsThere(const fs::path& file) {
    std::error_code error;
    return fs::symlink_status(file, error).type() != fs::file_type::not_found;
}

namespace {

constexpr std::size_t kLongestFile = 200;

std::string ChecksumOf(const std::string& key) {
    return engine::ToHex(engine::Digest(engine::DigestKind::Sha256, "check " + key)).substr(0, 16);
}
std::string TextOfKeyFile(const std::string& key) { return key + '\n'; }
// No key has a tab: so the two lines can't pass for one key when the line's end between them is damaged.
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
    const std::size_t checksumBegins = end + 2; // after the tab, which may be damaged
    if (text.size() > checksumBegins)
        kept.checksum = text.substr(checksumBegins, text.size() - 1 - checksumBegins);
    return kept;
}

// Whether `text` is this key with some wrong characters. Two different keys have hardly one in common. If
// most are wrong, it passes for another device's key.
bool IsDamagedFormOf(const std::string& key, const std::string& text) {
    std::size_t common = 0;
    for (std::size_t i = 0; i < std::min(text.size(), key.size()); i++)
        if (text[i] == key[i]) common++;
    return common > key.size() / 2;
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
    if (there != key && !MoveAside(file, isDamaged ? ".damaged" : ".former")) return false;
    return engine::WriteSecretFile(file, text);
}

}

// The file counts before the copy, also when the player has put another device's key there.
std::string FindKey() {
    const KeptKey kept = ReadKey(File()), copy = ReadKey(Copy());
    if (kept.IsConfirmedBy(copy)) return kept.key;
    const bool isFromOtherDevice =
        !kept.key.empty() && kept.checksum.empty() && !IsDamagedFormOf(copy.key, kept.key);
    if (isFromOtherDevice) return kept.key;
    return copy.IsConfirmedBy(kept) ? copy.key : "";
}

bool WriteKey(const std::string& key) {
    const bool isInFile = WriteKeyTo(File(), key, TextOfKeyFile(key));
    const bool isInCopy = WriteKeyTo(Copy(), key, TextOfCopy(key));
    return isInFile || isInCopy;
}

bool MoveDamagedAside() { return MoveAside(File(), ".damaged") && MoveAside(Copy(), ".damaged"); }

}
