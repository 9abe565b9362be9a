#include "game/api/LevelRoutes.h"

#include "common/records/LevelRecords.h"
#include "game/api/LevelStandIn.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

IRequest* StartLevelRequest(int levelId) {
    if (LevelStandIn::isOn) return nullptr;
    return SendRequest<EmptyResponse>("StartSingleGame", game::StartLevelRequest{.levelId = levelId});
}

IRequest* PassLevelRequest(int levelId, bool win, int score, Callback<std::optional<RewardItem>> callback) {
    if (LevelStandIn::isOn) return LevelStandIn::PassLevel(levelId, win, callback);
    return SendRequest<PassLevelResponse>(
        "UploadCheckpoint", game::PassLevelRequest{.levelId = levelId, .passResult = win, .score = score},
        [=](EErrorCode code, const std::optional<PassLevelResponse>& reply) {
            if (code != EErrorCode::None) return;
            UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
            if (reply) {
                player.GetRewardItem(reply->rewardItem);
                player.UpdateCurrencies(reply->coin, reply->cash);
            }
            if (win) player.PassLevel(levelId);
        },
        callback, &PassLevelResponse::rewardItem);
}

IRequest* SingleLevelDoubleReward(int levelId, Callback<std::optional<RewardItem>> callback) {
    if (LevelStandIn::isOn) return LevelStandIn::DoubleReward(levelId, callback);
    return SendRequest<PassLevelResponse>(
        "UploadCheckpointDouble", DoubleGetLevelRewardRequest{.levelId = levelId},
        [](const PassLevelResponse& reply) {
            Module<UserInfoKeeper>::Instance()->GetRewardItem(reply.rewardItem);
        },
        callback, &PassLevelResponse::rewardItem);
}

IRequest* SingleWatchAd() {
    if (LevelStandIn::isOn) return nullptr;
    return SendRequest<EmptyResponse>("UploadResetLastRound", PlayerRequest{});
}

}
