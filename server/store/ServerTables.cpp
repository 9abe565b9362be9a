#include "server/store/ServerTables.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace game::server {

namespace {

constexpr const char* kFolders[] = {"Json", "Server"}; // shipped with the game, and only here

std::filesystem::path FileOf(const std::filesystem::path& package, const std::string& name) {
    for (const char* folder : kFolders)
        if (std::filesystem::path path = package / folder / name; std::filesystem::exists(path)) return path;
    throw engine::Fault(engine::Concat("The server has no table ", name));
}

LevelConfig ReadLevel(const std::filesystem::path& path) {
    LevelConfig level;
    const engine::JsonResult result = engine::ReadJson(engine::ReadFile(path).value_or(""), level);
    if (!result) throw engine::Fault(engine::Concat("The server can't read ", path.string(), result.error));
    return level;
}

}

ServerTables::ServerTables(const std::filesystem::path& package) {
    std::string digests;
    VisitTables([&]<class Row>(Table<Row> table) {
        const std::string name = std::string(table.name) + ".json";
        const std::filesystem::path path = FileOf(package, name);
        if (const engine::JsonResult result = ReadTable(path, typeid(Row), NewTable<Row>()); !result)
            throw engine::Fault(engine::Concat("The server can't read ", result.error));
        const auto digest = engine::DigestFile(engine::DigestKind::Md5, path);
        files.push_back({name, engine::ToHex(digest.value_or("")), path});
        digests += files.back().md5;
    });
    version = engine::ToHex(engine::Digest(engine::DigestKind::Md5, digests)).substr(0, 8);
    for (int id = 0; id < kLevelCount; id++)
        levels.push_back(ReadLevel(package / (LevelConfigName(id) + ".json")));
}

}
