#include "game/ui/actions/RewardVideo.h"

#include "game/api/ReportRoutes.h"
#include "game/core/providers/VideoProvider.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/UIManager.h"

namespace game::RewardVideo {

bool AreThere() { return VideoProvider::Instance().IsInitialized(); }
bool IsReady() { return MoPubAdManager::IsVideoAvailable(); }

void Offer(EVideoChannel channel) {
    MoPubAdManager::IsVideoAvailable(true); // begins to load one
    NetworkManager::VideoEvent(EVideoActivity::VideoButtonShow, channel, 0);
}

static void TellWhyNoneIsReady() {
    const bool mayCome = MoPubAdManager::AreVideosLeft();
    UIManager::Instance().ShowTip(
        mayCome ? LocalizeKey::videoNotReady() : LocalizeKey::Get("activity_availabel_tomorrow"), true);
}

void UpdateButton(engine::Control& watch, bool isDue) {
    const bool isReady = IsReady();
    watch.SetInteractable(isDue && isReady);
    watch.onRefused = isDue && !isReady ? TellWhyNoneIsReady : nullptr;
}

void Play(EVideoChannel channel, std::function<void()> watched) {
    MoPubAdManager::ShowVideo(channel, [watched = std::move(watched)](bool isWatched) {
        if (isWatched)
            watched();
        else
            GameUtil::WatchVideoFailed();
    });
}

void ReportClick(EVideoChannel channel) {
    NetworkManager::VideoEvent(EVideoActivity::VideoButtonClick, channel, 0);
}

}
