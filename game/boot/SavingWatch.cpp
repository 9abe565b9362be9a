#include "game/boot/SavingWatch.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/SavedFile.h"
#include "engine/base/Settings.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/OwnServer.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

constexpr double kPause = 2, kPauseAfterFault = 20; // seconds

// A game on another machine has taken the place of the player's own server. At sign-in, that is told anyway.
bool IsReplaced() { return GameFramework::IsLoginSuccess && OwnServer::trouble == OwnServer::Trouble::InUse; }

// The player's own server can't keep anything either. Only its writes tell when a user's share is used up.
bool IsDiskFull() { return OwnServer::isUsed && (GameUtil::IsDiskFull() || OwnServer::lacksRoom()); }

// Searches and matches stand still.
bool IsAtAStandstill() { return IsReplaced() || IsDiskFull(); }

// Empty while all is well.
std::string Trouble() {
    if (IsReplaced()) // also the settings are the other one's
        return LocalizeKey::Format("own_server_in_use",
                                   (engine::Assets::WritableFolder() / "server").string());
    const std::filesystem::path& lost = engine::Assets::LostFolder();
    const bool isSaved = engine::Settings::Save();
    if (!lost.empty()) return LocalizeKey::Format("folder_lost", lost.string());
    if (engine::IsDiskFull(engine::Settings::SaveFault()) || IsDiskFull())
        return LocalizeKey::Get("disk_full_server");
    if (isSaved) return "";
    // Another's server keeps the progress, but nobody gets back to it without the key.
    const bool isSafe = !OwnServer::isUsed && SysInfo::IsKeyKept();
    return LocalizeKey::Get(isSafe ? "settings_not_saved" : "save_failed");
}

}

void SavingWatch::Update() {
    const double now = engine::Clock::RealTime();
    UIManager& ui = UIManager::Instance();
    const bool begins = !std::exchange(wasQuiet, ui.IsQuiet()) && wasQuiet;
    if (begins && *isTold && IsAtAStandstill()) { // the next search, too
        *isTold = false;
        next = now + kPause;
    }
    if (now < next) return;
    const std::string trouble = Trouble();
    if (trouble.empty()) {
        *isTold = false;
    } else if (!*isTold && (!ui.IsQuiet() || IsAtAStandstill()) && !ui.GetPopupWindow(EWindow::CommonPopup)) {
        const bool isOver = IsReplaced(); // no later try would help
        ui.ShowCommonPopupOK("", trouble, isOver ? LocalizeKey::Get("quit") : LocalizeKey::ok(),
                             [isOver, told = isTold] {
                                 *told = true;
                                 if (isOver) GameFramework::QuitGame();
                             });
    }
    next = now + (*isTold ? kPauseAfterFault : kPause);
}

}
