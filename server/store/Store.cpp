#include "server/store/Store.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace game::server {

namespace {
std::filesystem::path DatabaseFile(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    return folder / "server.db";
}
std::vector<std::string> ReadHiddenWords(const std::filesystem::path& package) {
    const auto text = engine::ReadFile(package / "SensitiveWords.txt");
    if (!text) engine::LogError("There is no list of words to hide");
    std::vector<std::string> words;
    for (const std::string& word : engine::Split(text.value_or(""), "、"))
        if (const auto trimmed = engine::Trim(word); !trimmed.empty()) words.emplace_back(trimmed);
    return words;
}
}

std::string Sha256Hex(std::string_view text) {
    return engine::ToHex(engine::Digest(engine::DigestKind::Sha256, text));
}

Store::Store(ServerWorld given)
    : world(std::move(given)), tables(world.package),
      database(DatabaseFile(world.folder), world.durability, world.isReplaced),
      hiddenWords(ReadHiddenWords(world.package)), random(world.seed) {}

PlayerId Store::PlayerOf(std::string_view token) {
    if (token.empty() || !world.closedNotice.empty()) return 0; // nobody can play while it is closed
    return database.Number("SELECT id FROM player WHERE token = ?", {Sha256Hex(token)}).value_or(0);
}

std::string Store::NewId() {
    constexpr std::size_t kLength = 32;
    return Sha256Hex(engine::Concat(random(), '-', random())).substr(0, kLength);
}

}
