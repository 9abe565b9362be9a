// Features that have yet to open: records that keep clients calm. Every countdown runs, since one that has
// ended makes them ask again at once, and every list has the length that its window lays out.
#include "common/records/ChallengeRecords.h"
#include "common/records/EquipmentRecords.h"
#include "common/records/PurchaseRecords.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/SignInState.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

// ---- rules for any request: an empty record, or a refusal that its window understands

template <class Request, class Reply> ServerMsg<Reply> Empty(Visit&, const Request&) {
    return {.data = Reply{}};
}
template <EErrorCode why> ServerMsg<EmptyResponse> Refuse(Visit&, const PlayerRequest&) { return {why}; }

// ---- records that say more

ServerMsg<MatchSearchCancelResponse> CancelSearch(Visit&, const MatchRequest&) {
    return {.data = MatchSearchCancelResponse{.cancelSuccess = true}};
}

}

Routes LaterRoutes() {
    using enum EErrorCode;
    static constexpr Route routes[] = {
        // matches
        {"MatchPlayer", Kind::Asks, Follow<Refuse<MatchFailed>>},
        {"CancelMatch", Kind::Asks, Follow<CancelSearch>},
        {"BattleThrowBegin", Kind::Asks, Follow<Refuse<MatchOver>>},
        {"BattleGetWaitTime", Kind::Asks, Follow<Refuse<MatchOver>>},
        {"BattleRoundThrow", Kind::Asks, Follow<Refuse<MatchOver>>},
        {"BattleGetOpponentThrowData", Kind::Asks, Follow<Refuse<MatchOver>>},
        {"BattleSettleScore", Kind::Asks, Follow<Refuse<MatchOver>>},
    };
    return routes;
}

}
