#include "game/ui/actions/RewardVideo.h"

#include "game/api/ReportRoutes.h"
#include "game/core/providers/VideoProvider.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/ui/framework/GameUtil.h"

namespace game::RewardVideo {

void Offer(EVideoChannel channel) {
    MoPubAdManager::IsVideoAvailable(true);
    NetworkManager::VideoEvent(EVideoActivity::VideoButtonShow, channel, 0);
}

bool IsReady() { return MoPubAdManager::IsVideoAvailable(); }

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
