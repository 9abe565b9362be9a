// The folders of a layer include only those before them, and layers only lower ones.
#include "tests/house/Sources.h"

namespace {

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

// Its place in the list; windows know none of each other. -1: no room, such as common/GameConstDefine.h.
int RoomOf(const std::string& file) {
    for (std::size_t i = 0; i < kRooms.size(); i++)
        if (file.starts_with(kRooms[i] + "/")) return int(i);
    return -1;
}
bool IsWindowRoom(int room) { return room >= RoomOf("game/lobby/") && room < RoomOf("game/boot/"); }

bool MayInclude(const std::string& file, const std::string& included) {
    const int from = RoomOf(file), to = RoomOf(included);
    if (from < 0 || to < 0 || from == to) return true;
    // Keepers and managers send requests themselves.
    const bool sendsRequests = file.starts_with("game/data/") && file.ends_with(".cpp");
    if (sendsRequests && included.starts_with("game/api/")) return true;
    return to < from && !(IsWindowRoom(from) && IsWindowRoom(to));
}

TEST(House, IncludesPointOneWay) {
    const std::regex include("#include \"([^\"]+)\"");
    std::vector<std::string> wrong;
    for (const auto& [file, text] : SourcesOf({"engine", "common", "game", "server"})) {
        for (std::sregex_iterator found(text.begin(), text.end(), include), end; found != end; ++found) {
            const std::string target = (*found)[1];
            const bool serverLooksIn = file.starts_with("server/") && target.starts_with("game/");
            const bool commonLooksUp = !file.starts_with("game/") && !file.starts_with("server/") &&
                                       (target.starts_with("game/") || target.starts_with("server/"));
            if (serverLooksIn || commonLooksUp || !MayInclude(file, target))
                wrong.push_back(file + " includes " + target);
        }
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

}
