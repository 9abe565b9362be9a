/*
 * Sends the requests about fun modes and passes the answers to FunPlayDataKeeper. GetFunPlayInfo
 * replaces what is known of the modes, while watching a video, starting and uploading a score each
 * refresh the one mode that the reply describes. Rewards go to UserInfoKeeper.
 */
#include "game/api/FunPlayRoutes.h"

#include "common/records/FunPlayRecords.h"
#include "game/api/SendRequest.h"
#include "game/core/settings/Preferences.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

namespace {

// Every reply about a single mode tells how that mode is now.
template <class Reply> void Update(const Reply& reply) {
    // A reply without this part leaves the kept mode as it was.
    if (reply.funPlayInfo) FunPlays().UpdateFunPlayInfo(*reply.funPlayInfo);
}

}

IRequest* GetFunPlayInfo(Callback<> callback) {
    // The flag is read from the preferences at sending and isn't reset here.
    return SendRequest<FunPlayInfoResponse>(
        "FunPlayInfo", FunPlayInfoRequest{.nothingThrown = Preferences::isFunUnthrown},
        [](const FunPlayInfoResponse& reply) { FunPlays().SetFunPlayInfos(reply); }, callback);
}

IRequest* FunPlayWatchAd(FunPlayType type, Callback<> callback) {
    return SendRequest<FunPlayWatchAdResponse>("FunPlayWatchAd", FunPlayWatchAdRequest{.funPlayType = type},
                                               Update<FunPlayWatchAdResponse>, callback);
}

IRequest* StartFunPlay(FunPlayType type, Callback<> callback) {
    return SendRequest<FunPlayStartResponse>("FunplayStart", FunPlayStartRequest{.funPlayType = type},
                                             Update<FunPlayStartResponse>, callback);
}

IRequest* UploadFunPlayResult(FunPlayType type, int score,
                              Callback<std::optional<FunPlayUploadResultResponse>> callback) {
    // The whole reply also goes to the callback, so a window can show the reward, which the
    // handler below adds to the player's things. It must not add it again.
    return SendRequest<FunPlayUploadResultResponse>(
        "FunplayUploadResult", FunPlayUploadResultRequest{.funPlayType = type, .score = score},
        [](const FunPlayUploadResultResponse& reply) {
            Update(reply);
            Player().GetRewardItem(reply.rewardItem);
        },
        callback);
}

}
