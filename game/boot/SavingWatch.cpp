#include "game/boot/SavingWatch.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Settings.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

constexpr double kPause = 2, kPauseAfterFault = 20; // seconds

// Empty while all is well.
std::string Trouble() {
    const std::filesystem::path& lost = engine::Assets::LostFolder();
    if (!lost.empty()) return LocalizeKey::Format("folder_lost", lost.string());
    if (engine::Settings::Save()) return "";
    const std::error_code fault = engine::Settings::SaveFault();
    const bool isFull = fault == std::errc::no_space_on_device || fault.value() == EDQUOT;
    return LocalizeKey::Get(isFull ? "disk_full" : "save_failed");
}

}

void SavingWatch::Update() {
    if (engine::Clock::RealTime() < next) return;
    const std::string trouble = Trouble();
    UIManager& ui = UIManager::Instance();
    if (trouble.empty()) {
        isTold = false;
    } else if (!isTold && !ui.IsQuiet() && !ui.GetPopupWindow(EWindow::CommonPopup)) {
        isTold = true;
        ui.ShowCommonPopupOK("", trouble, LocalizeKey::ok());
    }
    next = engine::Clock::RealTime() + (isTold ? kPauseAfterFault : kPause);
}

}
