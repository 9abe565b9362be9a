#include "game/ui/actions/RewardVideo.h"

#include "game/api/ReportRoutes.h"
#include "game/core/providers/VideoProvider.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

namespace game::RewardVideo {

void Offer(EVideoChannel channel) {
    MoPubAdManager::IsVideoAvailable(true);
    NetworkManager::VideoEvent(EVideoActivity::VideoButtonShow, channel, 0);
}

bool IsReady() { return MoPubAdManager::IsVideoAvailable(); }

void Light(engine::Control& watch, bool isDue) {
    watch.SetInteractable(isDue && IsReady());
    watch.tellsWhy = nullptr;
    if (isDue && !IsReady())
        watch.tellsWhy = [] { UIManager::Instance().ShowTip(LocalizeKey::videoNotReady(), true); };
}

bool AreThere() { return VideoProvider::Instance().IsInitialized(); }

void ReportClick(EVideoChannel channel) {
    NetworkManager::VideoEvent(EVideoActivity::VideoButtonClick, channel, 0);
}

void Play(EVideoChannel channel, std::function<void()> watched) {
    MoPubAdManager::ShowVideo(channel, [watched = std::move(watched)](bool isWatched) {
        isWatched ? watched() : GameUtil::WatchVideoFailed();
    });
}

}
