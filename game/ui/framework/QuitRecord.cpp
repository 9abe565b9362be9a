// Which window each player quit on, kept as a setting until the server has been told.
#include "engine/base/Json.h"
#include "engine/base/Settings.h"
#include "game/core/log/GameLog.h"
#include "game/core/state/GameFramework.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

constexpr const char* kKey = "QUITUI";
constexpr const char* kLog = "Quit";
constexpr int kPopup = 100; // in place of the number of windows

struct UserUIInfo {
    std::string userId, ui;
    int num = 0;
    FIELDS(userId, ui, num)
};

void Note(EWindow id, int num, bool replaces) {
    std::vector<UserUIInfo> list;
    std::string saved = Settings::GetString(kKey);
    if (!saved.empty()) ReadJson(saved, list); // a damaged one begins anew
    auto isPlayers = [](auto& entry) { return entry.userId == UIManager::CacheUserId; };
    if (replaces)
        std::erase_if(list, isPlayers);
    else if (std::any_of(list.begin(), list.end(), isPlayers))
        return;
    auto text = [](const char* part) { return part ? part : ""; };
    list.push_back(
        {UIManager::CacheUserId, Concat(text(GetString(id)), ' ', text(GetCommentString(id))), num});
    std::string json = WriteJson(list);
    Settings::SetString(kKey, json);
    Settings::Save();
    GameLog::Log(kLog, replaces ? "write overwrite data:" : "write virtual data:", json);
}

}

void StackWindowController::OnPause(bool paused) {
    if (!paused) return;
    GameLog::Log(kLog, "OnApplicationPause");
    QuitGameUILog();
}

void StackWindowController::QuitGameUILog() {
    if (GameFramework::IsLoginSuccess && !stackWindows.empty())
        Note(CurWndId, int(stackWindows.size()), false);
}

void UIManager::QuitGameUILog() {
    StackWindowController::QuitGameUILog();
    if (GameFramework::IsLoginSuccess && !popupWindows.empty() && popupWindows.back())
        Note(popupWindows.back()->WindowId(), kPopup, true);
}

}
