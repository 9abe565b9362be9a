// The game server. It can't be reached yet: levels count as the server would, every other request fails.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"
#include "common/records/ReportRecords.h"
#include "game/core/providers/MoPubAdManager.h"
#include "game/net/IRequest.h"

#include <functional>

namespace game {

class NetworkManager : public engine::Entity {
public:
    void Update() {}

    template <class... Reply> using Callback =
        std::function<void(EErrorCode, Reply..., const std::string& info)>;

    // Each gives the request while it is on its way, for the wait panel.
    static IRequest* GetFreeReward(int /*id*/, Callback<const std::optional<RewardItem>&> callback) {
        callback(EErrorCode::NetworkError, {}, "");
        return nullptr;
    }
    // ---- single levels
    static void StartLevelRequest(int /*levelId*/) {}
    static IRequest* PassLevelRequest(int levelId, bool win, int score,
                                      Callback<const std::optional<RewardItem>&> callback);
    static IRequest* SingleLevelDoubleReward(int levelId,
                                             Callback<const std::optional<RewardItem>&> callback);
    static void SingleWatchAd() {}
    static void LoadProgress(); // what sign-in would tell

    static void VideoEvent(EVideoActivity, EVideoChannel, float /*seconds*/) {}
    static void SyncDataRequest() {}
};

}
