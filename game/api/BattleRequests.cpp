/*
 * Builds the requests of a match and of the club chat, and stores what their replies change. Fill
 * and FillTurn add the player, match and throw to a record, Make wraps it in a request, and some
 * functions attach a handler for success before they return it. Ball moves and emojis go straight
 * to GameRequestManager instead, with no request to return. Results pass through StoreMatchResult,
 * and online ones through StoreOnlineResult first, which adds what only the server tells.
 */
#include "game/api/BattleRequests.h"

#include "common/rules/Unlocks.h"
#include "game/api/SendRequest.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/TokenManager.h"
#include "game/net/GameRequestManager.h"

namespace game::BattleRequests {

namespace {

// Fill in who asks, and about which match or throw.
template <class Data> Data Fill(Data data) {
    // Overwrites both fields, whatever the caller has put there. Records without a matchUuid, such
    // as those that name no match, skip that line at compile time.
    data.requestPlayer = NetworkManager::PlayerHeader();
    if constexpr (requires { data.matchUuid; }) data.matchUuid = Match().matchUuid;
    return data;
}
// Keeps the caller's other fields and sets the indices of the throw. The default lets records with
// nothing else to say be named by type alone.
template <class Data> Data FillTurn(const MatchTurn& turn, Data data = {}) {
    data.roundIndex = turn.roundIndex;
    data.throwIndex = turn.throwIndex;
    if constexpr (requires { data.replayCount; }) data.replayCount = turn.replayCount;
    return Fill(std::move(data));
}
template <class Reply, class Data>
Request<Reply> Make(EMessageType type, const Data& data, const std::string& record = {}) {
    return std::make_shared<GameRequestBase<Reply>>(type, data, record);
}

// For what is said when a search begins, and when it is cancelled.
template <class Data> Data SearchData() {
    // Value-initialised, so that fields which neither this nor the caller sets are not left to
    // chance.
    Data data{};
    data.matchType = Match().matchType;
    data.tournamentUuid = SearchedTournament();
    return Fill(std::move(data));
}

void AddToChat(const SyncChatListResponse& reply) { Clubs().AddMessages(reply.msgList); }

}

std::string SearchedTournament() {
    const auto& tournament = Cups().tournamentInfo;
    // Both must hold: a tournament that is still stored doesn't count while another type of match
    // is searched.
    return Match().matchType == EMatchType::Tournament && tournament ? tournament->uuid : "";
}

Request<MatchSearchResponseData> MatchSearch() {
    auto data = SearchData<MatchSearchRequestData>();
    data.betCoin = Match().betCoin;
    data.sceneId = Match().sceneId;
    auto request = Make<MatchSearchResponseData>(EMessageType::MatchSearch, data);
    // Match() changes on success only; a failed search leaves it as it was.
    request->OnSuccess([](const MatchSearchResponseData& reply) { Match().SetMatchInfo(reply); });
    return request;
}

Request<MatchSearchCancelResponseData> MatchSearchCancel() {
    return Make<MatchSearchCancelResponseData>(EMessageType::MatchSearchCancel,
                                               SearchData<MatchSearchCancelRequestData>());
}

Request<FriendChallengeReadyResponseData> FriendChallengeReady() {
    auto data = Fill(FriendChallengeReadyRequestData{});
    // Has to follow Fill, which would overwrite it.
    data.matchUuid = Friends().challengeMatchUuid; // not the last match, which Fill has named
    auto request = Make<FriendChallengeReadyResponseData>(EMessageType::FriendChallengeReady, data);
    // Not earlier: the player may still look at the last match's result, and stays there if nobody comes.
    request->OnSuccess([](const FriendChallengeReadyResponseData& reply) {
        Match().InitializeFriendChallenge();
        // Set last, so that InitializeFriendChallenge can't overwrite it.
        Match().firstThrow = reply.firstThrow;
    });
    return request;
}

Request<RoundEnterResponseData> RoundEnter(const MatchTurn& turn) {
    auto data = FillTurn<RoundEnterRequestData>(turn);
    data.ballIndexList = Match().GetTotalBallIndexList();
    return Make<RoundEnterResponseData>(EMessageType::RoundEnter, data);
}

Request<ThrowBallResponseData> ThrowBall(const MatchTurn& turn, ThrowBallRequestData data) {
    // `data` brings the throw itself; its indices are replaced by those of `turn`.
    return Make<ThrowBallResponseData>(EMessageType::ThrowBall, FillTurn(turn, std::move(data)));
}

Request<UploadThrowDataResponseData> UploadThrowData(const MatchTurn& turn, UploadThrowDataRequestData data,
                                                     const std::string& record) {
    // The record travels beside the data, not as a field of it.
    return Make<UploadThrowDataResponseData>(EMessageType::UploadThrowData, FillTurn(turn, std::move(data)),
                                             record);
}

Request<RemoteRoundEnterResponseData> RemoteRoundEnter(const MatchTurn& turn) {
    return Make<RemoteRoundEnterResponseData>(EMessageType::RemoteRoundEnter,
                                              FillTurn<RemoteRoundEnterRequestData>(turn));
}

Request<RemoteRoundCheckResponseData> RemoteRoundCheck(const MatchTurn& turn) {
    return Make<RemoteRoundCheckResponseData>(EMessageType::RemoteRoundCheck,
                                              FillTurn<RemoteRoundCheckRequestData>(turn));
}

Request<SyncMatchDataResponseData> SyncMatchData(const MatchTurn& turn) {
    return Make<SyncMatchDataResponseData>(EMessageType::SyncMatchData,
                                           FillTurn<SyncMatchDataRequestData>(turn));
}

Request<MatchResultResponseData> MatchResult() {
    auto request = Make<MatchResultResponseData>(EMessageType::MatchResult, Fill(MatchResultRequestData{}));
    request->OnSuccess([](const MatchResultResponseData& result) { StoreOnlineResult(result); });
    return request;
}

Request<LeaveMatchResponseData> LeaveMatch(bool isShutDown) {
    return Make<LeaveMatchResponseData>(EMessageType::LeaveMatch,
                                        Fill(LeaveMatchRequestData{.isShutDown = isShutDown}));
}

Request<SyncChatListResponse> SyncChatList(int chatId) {
    SyncChatListRequest data;
    data.chatId = chatId;
    auto request = Make<SyncChatListResponse>(EMessageType::SyncChatList, Fill(std::move(data)));
    request->OnSuccess([](const SyncChatListResponse& reply) {
        AddToChat(reply);
        // After adding the messages, so that the mark covers them too.
        Clubs().CompleteUpTo = Clubs().NewestChatId();
    });
    return request;
}

Request<SendMessageResponse> SendMessage(int chatId, EChatMsgType type, std::string message) {
    SendMessageRequest data;
    data.chatId = chatId;
    data.type = type;
    data.message = std::move(message);
    // Attaches no handler: TakeChatFrame adds the messages of such frames to the chat.
    return Make<SendMessageResponse>(EMessageType::SendMessage, Fill(std::move(data)));
}

void TakeChatFrame(const ResponseWrapper& frame) {
    // Frames of other actions and failed ones are passed over silently; just a successful one that
    // can't be read is logged. CompleteUpTo stays as it is, since a single message doesn't prove
    // that all before it have come.
    if (frame.action != GetString(EMessageType::SendMessage) || frame.status != EErrorCode::None) return;
    if (const auto reply = NetMsgHelper::GetResponseData<SendMessageResponse>(frame))
        AddToChat(*reply);
    else
        GameLog::LogError("Get commonReward response error");
}

void BallOperation(const BallMoveData& move) {
    // Returns nothing to wait for, so the caller doesn't learn whether the move has arrived.
    Module<GameRequestManager>::Instance()->SendData(EMessageType::BallOperation,
                                                     Fill(BallOperationRequestData{.ballOperation = move}));
}

void SendEmoji(const MatchTurn& turn, int emojiId, float time) {
    auto data = FillTurn<EmojiRequestData>(turn);
    data.emojiId = emojiId;
    data.time = time;
    Module<GameRequestManager>::Instance()->SendData(EMessageType::SendEmoji, data);
}

bool StoreMatchResult(const MatchResultResponse& result) {
    // If the match refuses the result, nothing below happens: no count, no rewards, no tournament
    // update.
    if (!Match().StoreMatchResult(result)) return false;
    if (CountsAsPlayed(result)) Player().matchCount++;
    Player().FirstFreeOpenCard = false;          // it belonged to the last result
    Match().RecordBeforeMatchResultPlayerInfo(); // before the rewards change it
    // The two kinds of reward exclude each other: with a soloRewardInfo, tourRewardList is
    // ignored. Without one, the items of the list are given, if there are any.
    if (const auto& won = result.soloRewardInfo) {
        const bool isOwnScore = Match().matchType == EMatchType::Solo; // elsewhere, the club gets it
        if (isOwnScore) Player().AddEloScore(won->winScore);
        if (won->currencyType == CurrencyType::Coin)
            Player().AddCoin(won->winNum);
        else
            Player().AddCash(won->winNum);
    } else {
        Player().GetRewardItem(result.tourRewardList);
    }
    // A result that doesn't count still gives its rewards above, but leaves the tournament's
    // standing alone.
    if (Match().matchType == EMatchType::Tournament && result.counts)
        Cups().UpdateTournamentMatchResult(result.win);
    return true;
}

void StoreOnlineResult(const MatchResultResponseData& result) {
    // Brings the reply into the common form, with an empty list for missing tournament rewards. If
    // it is refused, the counters below stay untouched as well.
    if (!StoreMatchResult(
            MatchResultResponse{.win = result.win,
                                .counts = result.counts,
                                .soloRewardInfo = result.soloRewardInfo,
                                .tourRewardList = result.tourRewardList.value_or(std::vector<RewardItem>{}),
                                .opponentEloScore = result.opponentEloScore,
                                .bigWinTotalReward = result.bigWinTotalReward,
                                .scores = result.scores,
                                .isShort = result.isShort}))
        return;
    UserInfoKeeper& player = Player();
    if (result.eloSceneList && player.IsInLeague()) player.RefreshEloSceneList(*result.eloSceneList);
    // What follows is about solo matches. The scenes above are refreshed for any type, provided
    // the reply has them and the player is in a league.
    if (Match().matchType != EMatchType::Solo) return;
    // These counters are taken over after a defeat too, as they come before the test for a win.
    player.UsedNormalCardCount = result.soloFreeAwardCount;
    player.MaxFreeAwardCount = result.soloMaxCount;
    player.NormalCardColdTime = Countdown(result.coldTime);
    player.MatchAdAwardCount = result.adAwardCount;
    player.MatchAdAwardMaxCount = result.adAwardMaxCount;
    player.IsAdCountLimit = result.isLimit;
    if (!result.win) return;
    if (result.tokenInfo) Pass().SetTokenInfo(*result.tokenInfo);
    // StoreMatchResult has set this to false, so it must come later. After a defeat it stays
    // false.
    player.FirstFreeOpenCard = result.firstFreeOpenCard;
}

}
