#include "game/boot/SavingWatch.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Settings.h"
#include "game/core/providers/PlayerKey.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/OwnServer.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

constexpr double kSecondsBetweenLooks = 2, kSecondsAfterTelling = 20;

// The same player has started the game on another computer, and its server has taken over the progress.
// Before sign-in has ended, the sign-in window says so itself.
bool HasAnotherGameTakenOver() {
    return GameFramework::IsLoginSuccess && OwnServer::trouble == OwnServer::Trouble::InUse;
}

// Neither the game nor the player's own server can write. Where each user has a share of the disk, only a
// failed write of the server shows that it is used up.
bool HasNoRoom() { return OwnServer::isUsed && (GameUtil::IsDiskFull() || OwnServer::lacksRoom()); }

// No match can go on, so that the player has to be told in the middle of one, too.
bool IsPlayImpossible() { return HasAnotherGameTakenOver() || HasNoRoom(); }

// Saves the settings, and says what can't be saved; empty if all could.
std::string SaveAndDescribeTrouble() {
    if (HasAnotherGameTakenOver()) // its settings must not be overwritten
        return LocalizeKey::Format("own_server_in_use",
                                   (engine::Assets::WritableFolder() / "server").string());
    const bool isSaved = engine::Settings::Save();
    const std::filesystem::path& lost = engine::Assets::UnwritableFolder();
    if (!lost.empty()) return LocalizeKey::Format("folder_lost", lost.string());
    if (engine::IsDiskFull(engine::Settings::SaveFault()) || HasNoRoom())
        return LocalizeKey::Get("disk_full_server");
    if (isSaved) return "";
    // Another's server keeps the progress, but nobody gets back to it without the key.
    const bool isSafe = !OwnServer::isUsed && SysInfo::HasKeyFile();
    return LocalizeKey::Get(isSafe ? "settings_not_saved" : "save_failed");
}

}

void SavingWatch::Update() {
    const double now = engine::Clock::RealTime();
    const bool isQuiet = UIManager::Instance().IsQuiet(); // a search or a match is under way
    const bool hasMatchBegun = isQuiet && !wasQuiet;
    wasQuiet = isQuiet;
    if (hasMatchBegun && !told->empty() && IsPlayImpossible()) { // each new try has to be told why it fails
        told->clear();
        nextLook = now + kSecondsBetweenLooks;
    }
    if (now < nextLook) return;
    const std::string trouble = SaveAndDescribeTrouble();
    if (trouble.empty())
        told->clear();
    else if (trouble != *told)
        Tell(trouble);
    nextLook = now + (told->empty() ? kSecondsBetweenLooks : kSecondsAfterTelling);
}

// Not while the player reads another message, nor in a match that can go on: the next look tries again.
void SavingWatch::Tell(const std::string& trouble) const {
    UIManager& ui = UIManager::Instance();
    if ((ui.IsQuiet() && !IsPlayImpossible()) || ui.GetPopupWindow(EWindow::CommonPopup)) return;
    const bool isOver = HasAnotherGameTakenOver(); // no later try would help
    const auto onRead = [isOver, trouble, told = told] {
        *told = trouble;
        if (isOver) GameFramework::QuitGame();
    };
    std::string button = LocalizeKey::ok();
    if (isOver) button = LocalizeKey::Get("quit");
    ui.ShowCommonPopupOK("", trouble, button, onRead);
}

}
