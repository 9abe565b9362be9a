/*
 * Builds the list of package files that may be replaced, each with a size limit and a function
 * that judges new content. Tables are gathered by type through VisitTables, the sheet of texts is
 * named outright, and indexes, pictures and fonts are found by listing two folders of the package.
 * The judges of tables and atlases reject by cheap counts or sizes first, and only then parse or
 * decode in full.
 */
#include "game/data/ReplaceableFiles.h"

#include "common/Find.h"
#include "common/tables/AllTables.h"
#include "common/tables/DataHub.h"
#include "engine/assets/Assets.h"
#include "engine/assets/AtlasIndex.h"
#include "engine/assets/ImageFile.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/TextSheet.h"
#include "engine/text/FontFile.h"
#include "game/data/ServerTexts.h"

using namespace engine;
namespace fs = std::filesystem;

namespace game {

namespace {

// `hasSettings`: the game can't do without row 0.
bool IsTable(std::unique_ptr<IDataMgr> table, bool hasSettings, std::string_view data) {
    constexpr int kMostValues = 50'000; // the game's largest table has 3,000
    // Counting commas comes before parsing, so an oversized table is turned away without building
    // its rows.
    if (std::ranges::count(data, ',') > kMostValues) return false;
    if (data.find_first_of("/\\") != data.npos) return false; // its names must not lead to other folders
    if (!table->Init(data) || table->GetKeyList().empty()) return false;
    return !hasSettings || std::ranges::count(table->GetKeyList(), 0);
}

bool IsSheet(std::string_view data) {
    TextSheet sheet;
    return sheet.Read(DecodeText(data, "UTF-32LE")).empty() && !sheet.names.empty();
}

bool IsIndex(std::string_view data) { return Assets::FaultOfIndex(data).empty(); }

// An atlas may be small as a file, and yet need much memory.
bool IsAtlas(std::string_view data) {
    constexpr int kMostPixelsASide = 4096;
    constexpr std::uint64_t kMostPixelsOfAtlas = 8 << 20; // the game's own have up to 4 million
    // Both limits count: 4096 by 2048 is exactly 8 << 20 pixels and passes, while 4096 by 4096
    // keeps the side limit but has twice the pixels.
    const ImageSize size = ReadQoiSize(data);
    if (std::max(size.width, size.height) > kMostPixelsASide || PixelsOf(data) > kMostPixelsOfAtlas)
        return false;
    return DecodeQoi(data).has_value();
}

}

std::uint64_t PixelsOf(std::string_view atlas) {
    const ImageSize size = ReadQoiSize(atlas);
    // Each side is widened before multiplying, so the product is computed in 64 bits.
    return std::uint64_t(size.width) * std::uint64_t(size.height);
}

std::map<std::string, FileKind> ReplaceableFiles() {
    constexpr std::uint64_t kMegabyte = 1 << 20;
    std::map<std::string, FileKind> files{{kTexts, {8 * kMegabyte, IsSheet}}};
    VisitTables([&]<class Row>(Table<Row> table) {
        constexpr bool hasSettings =
            std::is_same_v<Row, GlobalConfigData> || std::is_same_v<Row, ClubConfigData>;
        // The lambda captures nothing, as FileKind holds a plain function pointer; the row type
        // and hasSettings are fixed at compile time. Each call gets a table of its own.
        files[Concat("Json/", table.name, ".json")] = {
            kMegabyte, [](std::string_view data) { return IsTable(NewTable<Row>(), hasSettings, data); }};
    });
    // The extension must match exactly; files with any other are left out of the list.
    const std::map<std::string, FileKind> art{{".index", {kMegabyte, IsIndex}},
                                              {".qoi", {32 * kMegabyte, IsAtlas}},
                                              {".font", {64 * kMegabyte, IsFont}}};
    std::error_code none; // a folder that can't be read has no files
    for (const char* folder : {"sprites", "fonts"})
        for (const auto& file : fs::directory_iterator(Assets::PackageFolder() / folder, none))
            if (const FileKind* kind = FindIn(art, file.path().extension().string()))
                files[Concat(folder, '/', file.path().filename().string())] = *kind;
    return files;
}

}
