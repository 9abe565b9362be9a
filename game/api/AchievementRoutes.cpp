/*
 * Asks for the list of achievements and takes their rewards, storing the replies in the
 * achievement and player keepers before screens read them there.
 */
#include "game/api/AchievementRoutes.h"

#include "common/records/AchievementRecords.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

IRequest* GetAchievementInfo(Callback<> callback) {
    return SendRequest<AchievementInfoResponse>(
        "AchievementList", RequestPlayer{},
        [](const AchievementInfoResponse& reply) { Achievements().StoreAchievementData(reply); }, callback);
}

IRequest* GetAchievementReward(int achievementId, bool watchAdGet,
                               Callback<std::vector<RewardItem>> callback) {
    return SendRequest<GetAchievementRewardResponse>(
        "AchievementReceive",
        GetAchievementRewardRequest{.achievementId = achievementId, .watchAdGet = watchAdGet},
        [achievementId](EErrorCode code, const std::optional<GetAchievementRewardResponse>& reply) {
            // Takes the code as well as the reply, because success alone is enough to mark the
            // achievement. If the reply is missing, it is still marked, but no items are added.
            if (code != EErrorCode::None) return;
            Achievements().MarkAchievementRewarded(achievementId);
            if (reply) Player().GetRewardItem(reply->rewardItems);
        },
        callback, &GetAchievementRewardResponse::rewardItems);
}

}
