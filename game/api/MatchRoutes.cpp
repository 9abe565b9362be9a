/*
 * Carries a match through its requests: searching or cancelling, entering rounds, sending throws
 * and fetching the opponent's, emoji, the result and the cards after it. Most requests take the
 * match's uuid from MatchInfoKeeper when they are called, so a match must have been stored there
 * by MatchRequest, by a cancel that came too late or by a challenge. What the player wins or loses
 * goes to UserInfoKeeper.
 */
#include "game/api/MatchRoutes.h"

#include "common/records/MatchRecords.h"
#include "game/api/BattleRequests.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

namespace {

constexpr int kSecondsBetweenEmojiPolls = 2, kSecondsBetweenThrowPolls = 5;

// For what is said when a search begins, and when it is cancelled.
game::MatchRequest SearchData() {
    // Both requests read the current state, so the match type and the tournament must not change
    // between a search and its cancellation.
    return {.matchType = Match().matchType, .tournamentUuid = BattleRequests::SearchedTournament()};
}

void TakeResult(const MatchResultResponse& reply) {
    // A result that isn't accepted must not touch the player's counts either, so this comes first.
    if (!BattleRequests::StoreMatchResult(reply)) return; // the poll goes on, and brings it again and again
    // Only solo matches refresh the free card count and the scenes.
    if (Match().matchType == EMatchType::Solo) {
        Player().UsedNormalCardCount = reply.leftFreeAwardCount;
        Player().RefreshEloSceneList(reply.eloSceneList);
    }
}

}

IRequest* MatchRequest(Callback<> callback) {
    return SendRequest<MatchResponse>(
        Route("MatchPlayer", ERequestType::HaltByUser), SearchData(),
        [](const MatchResponse& reply) { Match().SetMatchInfo(reply); },
        [callback](EErrorCode code, const std::optional<MatchResponse>& reply, const std::string& info) {
            // A success without a match is no use to the caller, so it is reported as
            // NullResponseData. Real errors keep their own code.
            const bool isEmpty = code == EErrorCode::None && !reply;
            if (callback) callback(isEmpty ? EErrorCode::NullResponseData : code, info);
        });
}

IRequest* MatchSearchCancel(Callback<bool> callback) {
    // All three are needed: a reply, a refused cancellation, and the match that was found in the
    // meantime.
    const auto isTooLate = [](const std::optional<MatchSearchCancelResponse>& reply) {
        return reply && !reply->cancelSuccess && reply->matchInfo;
    };
    return SendRequest<MatchSearchCancelResponse>(
        "CancelMatch", SearchData(),
        [=](const MatchSearchCancelResponse& reply) {
            // The match has begun for the opponent as well, so it is stored as if the search had
            // ended normally.
            if (isTooLate(reply)) Match().SetMatchInfo(*reply.matchInfo);
        },
        [=](EErrorCode code, const std::optional<MatchSearchCancelResponse>& reply, const std::string& info) {
            // The flag is false only if a match was found after all. It is true after a
            // cancellation but also after an error, so callers have to look at the code too.
            if (callback) callback(code, code != EErrorCode::None || !isTooLate(reply), info);
        });
}

IRequest* GetMatchResult(bool isActiveLeft, Callback<> callback) {
    // Noted in the keeper only; the request itself carries nothing but the uuid.
    Match().IsActiveLeft = isActiveLeft;
    return SendRequest<MatchResultResponse>(Route("BattleSettleScore", ERequestType::HaltByUser),
                                            MatchResultRequest{.uuid = Match().matchUuid}, TakeResult,
                                            callback);
}

IRequest* OpenCard(int cardIndex, bool isWatchAd, Callback<std::optional<RewardItem>> callback) {
    return SendRequest<OpenCardResponse>(
        "BattleOpenCard",
        OpenCardRequest{.matchUuid = Match().matchUuid, .cardIndex = cardIndex, .isWatchAd = isWatchAd},
        [](const OpenCardResponse& reply) {
            Player().GetRewardItem(reply.rewardItem);
            // With 200 coins, a card worth 30 and a reply of 230, this order ends at 230; setting
            // first and adding then would give 260.
            Player().UpdateCurrencies(reply.coin, reply.cash); // sets what the reward has been added to
            Player().UsedNormalCardCount = reply.soloFreeAwardCount;
            Player().MatchAdAwardCount = reply.adAwardCount;
        },
        callback, &OpenCardResponse::rewardItem);
}

IRequest* MatchLeave(Callback<> callback, const std::string& match) {
    // An empty name means the current match. The server tells the score after leaving, and the
    // handler adds the difference: from 1200 to 1180 it adds -20.
    return SendRequest<MatchLeaveResponse>(
        Casual("BattleLeaveMatch"), MatchLeaveRequest{.matchUuid = match.empty() ? Match().matchUuid : match},
        [](const MatchLeaveResponse& reply) {
            // Unlike SetEloScore, this also notes that the player has reached another league.
            Player().AddEloScore(reply.eloScoreAfter - Player().eloScore);
        },
        callback);
}

IRequest* SendEmoji(int emojiId, Callback<> callback) {
    return SendRequest<EmptyResponse>("BattleSendEmoji",
                                      SendEmojiRequest{.matchUuid = Match().matchUuid, .emojiId = emojiId},
                                      {}, callback);
}

// The emoji aren't stored; each answer goes to the callback.
IRequest* GetOpponentEmoji(Callback<std::optional<GetOpponentEmojiResponse>> callback) {
    Route route("BattleGetOpponentEmojiList", ERequestType::HaltByUser, kSecondsBetweenEmojiPolls);
    route.isUntiring = true; // by emoji, players agree on another match: a failure must not end that
    return SendRequest<GetOpponentEmojiResponse>(
        route, GetOpponentEmojiRequest{.matchUuid = Match().matchUuid}, {}, callback);
}

// Tells the server that a throw begins. The callback gets shouldWait from the reply.
IRequest* RoundEnter(int round, int throwIndex, int realRound, Callback<bool> callback) {
    const RoundEnterRequest request{.matchUuid = Match().matchUuid,
                                    .roundIndex = round,
                                    .throwIndex = throwIndex,
                                    .realRoundIndex = realRound};
    return SendRequest<RoundEnterResponse>(Route("BattleThrowBegin", ERequestType::HaltOnceReceived), request,
                                           {}, callback, &RoundEnterResponse::shouldWait);
}

// The callback gets the reply's waitTime for this round of the current match.
IRequest* WaitDelay(int round, Callback<float> callback) {
    return SendRequest<WaitDelayResponse>(
        Route("BattleGetWaitTime", ERequestType::HaltByUser),
        WaitDelayRequest{.matchUuid = Match().matchUuid, .roundIndex = round}, {}, callback,
        &WaitDelayResponse::waitTime);
}

IRequest* ThrowRequest(const RoundThrowRequest& result, std::string throwData, Callback<bool> callback) {
    Route route("BattleRoundThrow", ERequestType::HaltOnceReceived);
    // The throw's data travels with the route and not in the record. It is moved, so the parameter
    // is empty or unspecified after this.
    route.throwData = std::move(throwData);
    return SendRequest<RoundThrowResponse>(route, result, {}, callback, &RoundThrowResponse::isTimeout);
}

IRequest* RequestOpponentData(int round, int throwIndex, int realRound,
                              Callback<std::optional<ThrowDataResponse>> callback) {
    // The server wants the number of replays here, not the real round as in RoundEnter: real round
    // 12 for round 10 gives 2. So realRound must not be below round.
    const ThrowDataRequest request{.matchUuid = Match().matchUuid,
                                   .roundIndex = round,
                                   .throwIndex = throwIndex,
                                   .replayCount = realRound - round};
    // Polls, since the opponent may not have thrown yet; 5 seconds lie between two tries.
    return SendRequest<ThrowDataResponse>(
        Route("BattleGetOpponentThrowData", ERequestType::HaltByUser, kSecondsBetweenThrowPolls), request, {},
        callback);
}

}
