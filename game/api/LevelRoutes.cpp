/*
 * Reports the start and end of single levels to the server, and adds the rewards that it answers
 * with to UserInfoKeeper. PassLevelRequest also moves the player's progress on.
 */
#include "game/api/LevelRoutes.h"

#include "common/records/LevelRecords.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

IRequest* StartLevelRequest(int levelId) {
    return SendRequest<EmptyResponse>("StartSingleGame", game::StartLevelRequest{.levelId = levelId});
}

IRequest* PassLevelRequest(int levelId, bool win, int score, Callback<std::optional<RewardItem>> callback) {
    return SendRequest<PassLevelResponse>(
        "UploadCheckpoint", game::PassLevelRequest{.levelId = levelId, .passResult = win, .score = score},
        [=](EErrorCode code, const std::optional<PassLevelResponse>& reply) {
            // The code is checked by hand because a success without a body still has to count the
            // level as passed below.
            if (code != EErrorCode::None) return;
            if (reply) {
                Player().GetRewardItem(reply->rewardItem);
                // The order matters: with 100 coins, a reward of 50 and a reply of 150, the result
                // is 150. The other way round it would be 200.
                Player().UpdateCurrencies(reply->coin, reply->cash); // sets what the reward has been added to
            }
            if (win) Player().PassLevel(levelId);
        },
        callback, &PassLevelResponse::rewardItem);
}

IRequest* SingleLevelDoubleReward(int levelId, Callback<std::optional<RewardItem>> callback) {
    return SendRequest<PassLevelResponse>(
        "UploadCheckpointDouble", DoubleGetLevelRewardRequest{.levelId = levelId},
        [](const PassLevelResponse& reply) { Player().GetRewardItem(reply.rewardItem); }, callback,
        &PassLevelResponse::rewardItem);
}

IRequest* SingleWatchAd() { return SendRequest<EmptyResponse>("UploadResetLastRound", PlayerRequest{}); }

}
