#include "server/store/Store.h"

#include "engine/base/Digest.h"

namespace game::server {

namespace {
std::filesystem::path DatabaseFile(const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    return folder / "server.db";
}
}

std::string Secret(std::string_view text) {
    return engine::ToHex(engine::Digest(engine::DigestKind::Sha256, text));
}

Store::Store(ServerWorld given)
    : world(std::move(given)), tables(world.package), database(DatabaseFile(world.folder), world.durability),
      random(world.seed) {}

PlayerId Store::PlayerOf(std::string_view token) {
    if (token.empty()) return 0;
    return database.Number("SELECT id FROM player WHERE token = ?", {Secret(token)}).value_or(0);
}

}
