#include "game/data/managers/QuitRecord.h"
#include "game/core/log/GameLog.h"
#include "game/core/state/GameFramework.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

static void Note(EWindow id, int num, bool replaces) {
    auto text = [](const char* part) { return part ? part : ""; };
    QuitRecord::Note(Concat(text(GetString(id)), ' ', text(GetCommentString(id))), num, replaces);
}

void StackWindowController::OnPause(bool paused) {
    if (!paused) return;
    GameLog::Log("Quit", "OnApplicationPause");
    QuitGameUILog();
}

void StackWindowController::QuitGameUILog() {
    if (GameFramework::IsLoginSuccess && !stackWindows.empty())
        Note(CurWndId, int(stackWindows.size()), false);
}

void UIManager::QuitGameUILog() {
    StackWindowController::QuitGameUILog();
    if (GameFramework::IsLoginSuccess && !popupWindows.empty() && popupWindows.back())
        Note(popupWindows.back()->WindowId(), QuitRecord::kPopup, true);
}

}
