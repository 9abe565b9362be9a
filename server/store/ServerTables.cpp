#include "server/store/ServerTables.h"

#include "engine/base/Digest.h"
#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <set>

namespace game::server {

namespace fs = std::filesystem;

namespace {

constexpr const char* kFolders[] = {"Json", "Server"}; // tables that games have from the start, and others

fs::path FileOf(const fs::path& package, const std::string& name) {
    for (const char* folder : kFolders)
        if (fs::path path = package / folder / name; fs::exists(path)) return path;
    throw engine::Fault(engine::Concat("The server has no table ", name));
}

engine::Fault CantRead(const auto&... what) {
    return engine::Fault(engine::Concat("The server can't read ", what...));
}

template <class T> T ReadPackaged(const fs::path& file) {
    T read;
    const engine::JsonResult result = engine::ReadJson(engine::ReadFile(file).value_or(""), read);
    if (result) return read;
    throw CantRead(file.string(), ": ", result.error);
}

}

ServerTables::ServerTables(const fs::path& package)
    : tuning{ReadPackaged<GameConfiguration>(package / "GameConfiguration.json"),
             ReadPackaged<BowlingPlayDataConfiguration>(package / "BowlingPlayDataConfig.json")},
      operation(ReadPackaged<std::vector<OperationData>>(package / "Server/Operation.json").at(0)) {
    ReadTables(package);
    ReadTexts(package);
    for (const char* folder : {"fonts", "sprites"}) OfferFolder(package, folder);

    std::string digests;
    for (const OfferedFile& file : files) digests += file.md5;
    version = engine::ToHex(engine::Digest(engine::DigestKind::Md5, digests)).substr(0, 8);
    for (int id = 0; id < kLevelCount; id++)
        levels.push_back(ReadPackaged<LevelConfig>(package / (LevelConfigName(id) + ".json")));
}

void ServerTables::ReadTables(const fs::path& package) {
    VisitTables([&]<class Row>(Table<Row> table) {
        const std::string name = std::string(table.name) + ".json";
        const fs::path path = FileOf(package, name);
        const engine::JsonResult result = ReadTable(path, NewTable<Row>());
        if (!result) throw CantRead(result.error);
        Offer(name, true, path);
    });
}

void ServerTables::ReadTexts(const fs::path& package) {
    const fs::path sheet = package / "Localization.txt";
    const std::string fault =
        texts.Read(engine::DecodeText(engine::ReadFile(sheet).value_or(""), "UTF-32LE"));
    if (!fault.empty()) throw CantRead(sheet.string(), ": ", fault);
    Offer("Localization.txt", false, sheet);
}

const std::string& ServerTables::Text(const std::string& term, std::string_view language) const {
    if (const std::string* text = texts.Find(term, texts.PlaceOf(language))) return *text;
    throw engine::Fault(engine::Concat("The server has no text for the term ", term));
}

// All files of the folder, if it is there.
void ServerTables::OfferFolder(const fs::path& package, const char* folder) {
    std::error_code none;
    std::set<fs::path> paths; // sorted: the version depends on their order
    for (const auto& file : fs::directory_iterator(package / folder, none)) paths.insert(file.path());
    for (const auto& path : paths) Offer(engine::Concat(folder, '/', path.filename().string()), false, path);
}

void ServerTables::Offer(std::string name, bool isTable, const fs::path& path) {
    auto content = engine::ReadFile(path);
    if (!content) throw CantRead(path.string());
    files.push_back({std::move(name), isTable,
                     engine::ToHex(engine::Digest(engine::DigestKind::Md5, *content)),
                     std::make_shared<std::string>(std::move(*content))});
}

}
