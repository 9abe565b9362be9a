/*
 * Sends the tournament requests and hands the tournament in a reply to Cups(), which the rest of
 * the game reads. Each function gives SendRequest one function that stores the reply, and the
 * caller's callback.
 */
#include "game/api/TournamentRoutes.h"

#include "common/records/TournamentRecords.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

IRequest* GetTournamentInfo(Callback<> callback) {
    return SendRequest<TournamentInfo>(
        Casual("MatchGetTournamentInfo"), RequestPlayer{},
        [](const TournamentInfo& reply) { Cups().SetTournamentInfo(reply); }, callback);
}

IRequest* EnterTournamentRequest(bool expectsFree, Callback<> callback) {
    return SendRequest<TournamentEnterResponse>(
        "MatchEnterTournament", TournamentEnterRequest{.expectsFree = expectsFree},
        [](const TournamentEnterResponse& reply) {
            // Nothing is subtracted on this side: coins and cash are taken from the reply.
            Player().UpdateCurrencies(reply.coin, reply.cash);
            // A reply without a tournament leaves the one in Cups() as it was.
            if (reply.tournamentInfo) Cups().SetTournamentInfo(*reply.tournamentInfo);
        },
        callback);
}

IRequest* RestoreTournamentProgress(Callback<> callback) {
    RestoreTournamentProgressRequest request;
    // If no tournament is known, the request goes out with its default tournamentUuid.
    if (Cups().tournamentInfo) request.tournamentUuid = Cups().tournamentInfo->uuid;
    return SendRequest<RestoreTournamentProgressResponse>(
        "MatchResetLastTournament", request,
        [](const RestoreTournamentProgressResponse& reply) {
            if (reply.tournamentInfo) Cups().SetTournamentInfo(*reply.tournamentInfo);
        },
        callback);
}

}
