/*
 * Draws one level of the map by how far the player has come, and passes on the taps on it. SetData
 * takes the level and RefreshView styles it; from then on OnUpdate follows, frame by frame,
 * whether a video could open it. AccessTo holds the rule behind lock, sign and button.
 */
#include "game/events/LevelNodeItemView.h"

#include "engine/scene/Layout.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/MoPubAdManager.h"

namespace game {

REGISTER_COMPONENT(LevelNodeItemView)

ELevelAccess AccessTo(int levelId) {
    // With currentLevel 4, levels up to 5 are open, 6 wants a video, and 7 is locked.
    const int next = Player().currentLevel + 1;
    if (levelId <= next) return ELevelAccess::Open;
    return levelId == next + 1 ? ELevelAccess::ByVideo : ELevelAccess::Locked;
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
    const int next = Player().currentLevel + 1;
    const char* style = "level-locked";
    if (level->levelID < next) style = "level-passed";
    if (level->levelID == next) style = "level-next";
    engine::ApplyStyle(Owner(), style);
    // Begins as if no video were there; the next OnUpdate puts up the sign if there is one.
    ShowAccess(false);
}

void LevelNodeItemView::OnUpdate() {
    if (level && AccessTo(level->levelID) == ELevelAccess::ByVideo)
        ShowAccess(MoPubAdManager::IsVideoAvailable());
}

// The lock makes way for a sign as long as a video could open the level.
void LevelNodeItemView::ShowAccess(bool isVideoReady) {
    const ELevelAccess access = AccessTo(level->levelID);
    const bool isForVideo = access == ELevelAccess::ByVideo && isVideoReady;
    const bool isLocked = access != ELevelAccess::Open && !isForVideo;
    video->SetActive(isForVideo);
    lock->SetActive(isLocked);
    button->SetInteractable(!isLocked);
}

void LevelNodeItemView::OnClickNode() { SignalMgr::Raise<EGameEvent::ChooseLevelNode>(level); }

}
