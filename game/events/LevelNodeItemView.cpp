#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/events/ChooseLevelWindow.h"

namespace game {

REGISTER_COMPONENT(LevelNodeItemView)

ELevelAccess AccessTo(int levelId) {
    const int ahead = levelId - Module<UserInfoKeeper>::Instance()->currentLevel;
    return ahead <= 1 ? ELevelAccess::Open : ahead == 2 ? ELevelAccess::ByVideo : ELevelAccess::Locked;
}

void LevelNodeItemView::SetData(const LevelConfig* newLevel) {
    level = newLevel;
    Owner().SetActive(level != nullptr);
    if (!level) return;
    name->SetText(std::to_string(level->levelID + 1));
    RefreshView();
}

void LevelNodeItemView::RefreshView() {
    if (!level) return;
    MoPubAdManager::IsVideoAvailable(true);
    const int next = Module<UserInfoKeeper>::Instance()->currentLevel + 1;
    const char* look = level->levelID < next    ? "level-passed"
                       : level->levelID == next ? "level-next"
                                                : "level-locked";
    engine::ApplyStyle(Owner(), look);
    video->SetActive(false);
    ShowLocked(AccessTo(level->levelID) != ELevelAccess::Open);
}

void LevelNodeItemView::ShowLocked(bool locked) {
    button->SetInteractable(!locked);
    lock->SetActive(locked);
}

void LevelNodeItemView::OnUpdate() {
    if (!level || AccessTo(level->levelID) != ELevelAccess::ByVideo) return;
    const bool ready = MoPubAdManager::IsVideoAvailable();
    if (video->IsActiveSelf() == ready) return;
    video->SetActive(ready);
    ShowLocked(!ready);
}

void LevelNodeItemView::OnClickNode() { SignalMgr::Raise<EGameEvent::ChooseLevelNode>(level); }

}
