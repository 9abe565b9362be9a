// The folders of a layer include only those before them, and layers only lower ones.
#include "tests/house/Sources.h"

namespace {

// In their order. A room is a folder whose files are compiled together.
const std::vector<std::string> kRooms = {
    // clang-format off
    "engine",
    "common/records", "common/tables", "common/lane", "common/wire", "common/rules",
    "game/core", "game/net", "game/data", "game/api", "game/simulation", "game/ui", "game/play",
    "game/lobby", "game/shop", "game/equipment", "game/social", "game/events", "game/rewards",
    "game/match", "game/makers",
    "game/boot",
    "server/store", "server/rules", "server/core", "server/sparring",
    "server/net",
    // clang-format on
};

// Its place in the list. -1: the file is in none, such as common/GameConstDefine.h.
int RoomOf(const std::string& file) {
    for (std::size_t i = 0; i < kRooms.size(); i++)
        if (file.starts_with(kRooms[i] + "/")) return int(i);
    return -1;
}
bool HasWindows(int room) { return room >= RoomOf("game/lobby/") && room < RoomOf("game/boot/"); }

bool MayInclude(const std::string& file, const std::string& included) {
    const auto isOf = [](const std::string& name, const char* layer) { return name.starts_with(layer); };
    if (isOf(included, "game/") && !isOf(file, "game/")) return false;
    if (isOf(included, "server/") && !isOf(file, "game/") && !isOf(file, "server/")) return false;
    const int from = RoomOf(file), to = RoomOf(included);
    if (from < 0 || to < 0 || from == to) return true;
    // Keepers and managers send requests themselves.
    const bool sendsRequests = file.starts_with("game/data/") && file.ends_with(".cpp");
    if (sendsRequests && included.starts_with("game/api/")) return true;
    const bool areBothWindows = HasWindows(from) && HasWindows(to); // which know none of each other
    return to < from && !areBothWindows;
}

TEST(House, IncludesPointOneWay) {
    const std::regex include("#include \"([^\"]+)\"");
    std::vector<std::string> wrong;
    for (const auto& [file, text] : SourcesOf({"engine", "common", "game", "server"})) {
        for (const std::smatch& found : Matches(text, include)) {
            const std::string target = found[1];
            if (!MayInclude(file, target)) wrong.push_back(file + " includes " + target);
        }
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

}
