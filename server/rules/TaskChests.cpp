// Chests for watching videos, and for linking an account.
#include "common/tables/ShopTables.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Bonuses.h"
#include "server/rules/Chests.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

// Videos count until their chest is taken, and again from the next day on.
struct VideoTask {
    static constexpr const char* kTopic = "video task";
    int watched = 0;
    std::int64_t lastDay = 0; // on which a chest was taken
    FIELDS(watched, lastDay)
};

EErrorCode TakeForVideos(Visit& visit) {
    VideoTask& task = visit.Mine<VideoTask>();
    if (!CorrectAndTellIfOver(task.lastDay, visit)) return EErrorCode::RepeatGetReward;
    if (task.watched < visit.tables.Global().videoTaskTimes) return EErrorCode::GetBonusRewardError;
    task = {.lastDay = Today(visit)};
    return EErrorCode::None;
}

EErrorCode TakeForLinking(Visit& visit) {
    Profile& profile = visit.Mine<Profile>();
    if (profile.facebookId.empty()) return EErrorCode::GetBonusRewardError;
    return std::exchange(profile.isBindingRewarded, true) ? EErrorCode::RepeatGetReward : EErrorCode::None;
}

ServerMsg<GetTaskRewardResponse> TakeTaskChest(Visit& visit, const GetTaskRewardRequest& request) {
    const bool isForVideos = request.type == ETaskRewardType::VideoTask;
    const EErrorCode refusal = isForVideos ? TakeForVideos(visit) : TakeForLinking(visit);
    if (refusal != EErrorCode::None) return {refusal};
    const GlobalConfigData& config = visit.tables.Global();
    const int chest = isForVideos ? config.videoTaskBoxId : config.bindFbBoxId;
    GetTaskRewardResponse reply{.rewardItems = OpenChest(visit, chest)};
    if (IsSubscriber(visit, visit.me)) {
        reply.boxItems.push_back({chest, reply.rewardItems});
        for (int i = 0; isForVideos && i < PerkOf(visit, &SubscriptionData::adBoxAdd); i++)
            reply.boxItems.push_back({chest, OpenChest(visit, chest)});
    }
    reply.bonusInfo = BonusOf(visit);
    return {.data = std::move(reply)};
}

}

void DescribeTasks(Visit& visit, BonusInfo& bonus) {
    VideoTask& task = visit.Mine<VideoTask>();
    bonus.watchedVideoNum = task.watched;
    bonus.videoRewarded = !CorrectAndTellIfOver(task.lastDay, visit);
    bonus.bindFacebookRewarded = visit.Mine<Profile>().isBindingRewarded;
}

void CountForChest(Visit& visit) {
    VideoTask& task = visit.Mine<VideoTask>();
    if (CorrectAndTellIfOver(task.lastDay, visit))
        task.watched = std::min(task.watched + 1, visit.tables.Global().videoTaskTimes);
}

Routes TaskChestRoutes() {
    static constexpr Route routes[] = {
        {"RewardReceiveTaskReward", Kind::Changes, Follow<TakeTaskChest>},
    };
    return routes;
}

}
