// Two tasks of the bonus page, each of which brings a chest: watching videos, once a day, and linking the
// account to another service, once.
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

// Notes that the task's chest is taken, or says why it can't be.
EErrorCode FinishVideoTask(Visit& visit) {
    VideoTask& task = visit.Mine<VideoTask>();
    if (!CorrectAndTellIfOver(task.lastDay, visit)) return EErrorCode::RepeatGetReward;
    if (task.watched < visit.tables.Global().videoTaskTimes) return EErrorCode::GetBonusRewardError;
    task = {.lastDay = Today(visit)};
    return EErrorCode::None;
}

EErrorCode FinishLinkingTask(Visit& visit) {
    Profile& profile = visit.Mine<Profile>();
    if (profile.facebookId.empty()) return EErrorCode::GetBonusRewardError;
    if (profile.isBindingRewarded) return EErrorCode::RepeatGetReward;
    profile.isBindingRewarded = true;
    return EErrorCode::None;
}

ServerMsg<GetTaskRewardResponse> TakeTaskChest(Visit& visit, const GetTaskRewardRequest& request) {
    const bool isForVideos = request.type == ETaskRewardType::VideoTask;
    const EErrorCode refusal = isForVideos ? FinishVideoTask(visit) : FinishLinkingTask(visit);
    if (refusal != EErrorCode::None) return {refusal};
    const GlobalConfigData& config = visit.tables.Global();
    const int chest = isForVideos ? config.videoTaskBoxId : config.bindFbBoxId;
    GetTaskRewardResponse reply{.rewardItems = OpenChest(visit, chest)};
    // Subscribers get more chests for videos. Their games take all from `boxItems`, so it repeats the first.
    if (IsSubscriber(visit, visit.me)) {
        const int more = isForVideos ? PerkOf(visit, &SubscriptionData::adBoxAdd) : 0;
        reply.boxItems.push_back({chest, reply.rewardItems});
        for (int i = 0; i < more; i++) reply.boxItems.push_back({chest, OpenChest(visit, chest)});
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

void CountVideoForChest(Visit& visit) {
    VideoTask& task = visit.Mine<VideoTask>();
    if (CorrectAndTellIfOver(task.lastDay, visit))
        task.watched = std::min(task.watched + 1, visit.tables.Global().videoTaskTimes);
}

static constexpr Route kTaskChestRoutes[] = {
    {"RewardReceiveTaskReward", Kind::Changes, Follow<TakeTaskChest>}};
Routes TaskChestRoutes() { return kTaskChestRoutes; }

}
