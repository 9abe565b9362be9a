#include "game/data/managers/QuitRecord.h"

#include "common/records/ReportRecords.h"
#include "engine/base/Json.h"
#include "engine/base/Settings.h"
#include "game/api/ReportRoutes.h"
#include "game/core/log/GameLog.h"

using namespace engine;

namespace game::QuitRecord {

namespace {

constexpr const char* kKey = "QUITUI";
constexpr const char* kLog = "Quit";

struct UserUIInfo { // a note; there is at most one for each player
    std::string userId, ui;
    int num = 0;
    FIELDS(userId, ui, num)
};

std::vector<UserUIInfo> Load() {
    std::vector<UserUIInfo> list;
    const std::string saved = Settings::GetString(kKey);
    if (!saved.empty()) ReadJson(saved, list); // if it is damaged, the list begins anew
    return list;
}
void Save(const std::vector<UserUIInfo>& list) {
    Settings::SetString(kKey, WriteJson(list));
    Settings::Save();
}

}

void Note(const std::string& ui, int num, bool replaces) {
    std::vector<UserUIInfo> list = Load();
    if (replaces)
        std::erase_if(list, [](auto& entry) { return entry.userId == player; });
    else if (std::ranges::count(list, player, &UserUIInfo::userId))
        return;
    list.push_back({player, ui, num});
    Save(list);
    GameLog::Log(kLog, replaces ? "write overwrite data:" : "write virtual data:", WriteJson(list));
}

void Report(const std::string& signedIn) {
    player = signedIn;
    std::vector<UserUIInfo> list = Load();
    const auto last = std::ranges::find(list, player, &UserUIInfo::userId);
    if (last == list.end()) return;
    GameLog::Log(kLog, "read data:", WriteJson(list));
    NetworkManager::EventLog(LogEventType::QuitGameUI, last->ui);
    list.erase(last);
    Save(list);
}

}
