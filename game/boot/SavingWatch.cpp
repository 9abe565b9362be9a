#include "game/boot/SavingWatch.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/SavedFile.h"
#include "engine/base/Settings.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/OwnServer.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

constexpr double kPause = 2, kPauseAfterFault = 20; // seconds

// The player's own server can't keep anything either, so that searches and matches stand still. Only its
// writes tell when a user's share is used up.
bool IsDiskFull() { return OwnServer::isUsed && (GameUtil::IsDiskFull() || OwnServer::lacksRoom()); }

// Empty while all is well.
std::string Trouble() {
    const std::filesystem::path& lost = engine::Assets::LostFolder();
    const bool isSaved = engine::Settings::Save() && lost.empty();
    if (!OwnServer::isUsed) return isSaved ? "" : LocalizeKey::Get("settings_not_saved");
    if (!lost.empty()) return LocalizeKey::Format("folder_lost", lost.string());
    if (engine::IsDiskFull(engine::Settings::SaveFault()) || IsDiskFull())
        return LocalizeKey::Get("disk_full_server");
    return isSaved ? "" : LocalizeKey::Get("save_failed");
}

}

void SavingWatch::Update() {
    if (engine::Clock::RealTime() < next) return;
    const std::string trouble = Trouble();
    UIManager& ui = UIManager::Instance();
    if (trouble.empty()) {
        *isTold = false;
    } else if (!*isTold && (!ui.IsQuiet() || IsDiskFull()) && !ui.GetPopupWindow(EWindow::CommonPopup)) {
        ui.ShowCommonPopupOK("", trouble, LocalizeKey::ok(), [told = isTold] { *told = true; });
    }
    next = engine::Clock::RealTime() + (*isTold ? kPauseAfterFault : kPause);
}

}
