#include "game/api/RankRoutes.h"

#include "common/records/RankRecords.h"
#include "common/records/SeasonResultRecords.h"
#include "game/api/MailRoutes.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/RankDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

IRequest* GetRankDataRequest(Callback<> callback) {
    return SendRequest<std::vector<RankData>>(
        Casual("RankInfo"), RequestPlayer{},
        [](const std::vector<RankData>& rankings) { Ranks().UpdateRankData(rankings); }, callback);
}

IRequest* GetSeasonInfo(Callback<std::int64_t> callback) {
    return SendRequest<SeasonInfoResponse>(
        "MatchGetSeasonInfo", RequestPlayer{},
        [](const SeasonInfoResponse& reply) {
            Player().StoreSeasonUpdateInfo(reply);
            if (reply.eloSeason && *reply.eloSeason != Player().eloSeason) GetSeasonResult();
        },
        callback, &SeasonInfoResponse::remainTime);
}

IRequest* GetSeasonResult() {
    static engine::Handle<IRequest> asking; // several may notice the new season, but one request will do
    if (asking && asking->Requesting()) return asking.Get();
    const SeasonResultRequest request{.eloSeason = Player().eloSeason};
    IRequest* sent = SendRequest<SeasonResultResponse>(
        UntilAnswered("SeasonResult"), request,
        [](EErrorCode code, const std::optional<SeasonResultResponse>& reply) {
            if (code != EErrorCode::None || !reply) {
                Player().seasonUpdateRemain = {}; // no time is left, so that windows ask again
                return;
            }
            Player().StoreSeasonResult(*reply);
            GetMailRequest({}); // the server has also sent letters with rewards
        });
    if (sent) asking = engine::Handle<IRequest>(*sent);
    return sent;
}

}
