#include "game/api/RankRoutes.h"

#include "common/records/RankRecords.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/RankDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

IRequest* GetRankDataRequest(Callback<> callback) {
    return SendRequest<std::vector<RankData>>(
        "RankInfo", RequestPlayer{},
        [](const std::vector<RankData>& rankings) {
            Module<RankDataKeeper>::Instance()->UpdateRankData(rankings);
        },
        callback);
}

IRequest* GetSeasonInfo(Callback<std::int64_t> callback) {
    return SendRequest<SeasonInfoResponse>(
        "MatchGetSeasonInfo", RequestPlayer{},
        [](const SeasonInfoResponse& reply) {
            Module<UserInfoKeeper>::Instance()->StoreSeasonUpdateInfo(reply);
        },
        callback, &SeasonInfoResponse::remainTime);
}

}
