// What the game can ask the match server. Each function makes a request, which says how things are now.
// Whoever calls it sends the request:
//
//     search = BattleRequests::MatchSearch();
//     search->OnResponse(Guarded(this, &MatchSearchWindow::OnMatchSearchCallback)).SendUntilManualAbort(3);
//
// What a success changes in the keepers has happened when OnResponse is called.
#pragma once
#include "common/records/ChatFrames.h"
#include "game/net/BattleRequest.h"

namespace game {

struct MatchTurn { // which throw a request is about
    int roundIndex = 0, throwIndex = 0, replayCount = 0;
    bool operator==(const MatchTurn&) const = default;
};

namespace BattleRequests {

template <class Reply> using Request = std::shared_ptr<GameRequestBase<Reply>>;

// ---- before a match. What is searched for stands in MatchInfoKeeper.
Request<MatchSearchResponseData> MatchSearch();
Request<MatchSearchCancelResponseData> MatchSearchCancel();
Request<FriendChallengeReadyResponseData> FriendChallengeReady(); // for the challenge that was accepted
std::string SearchedTournament(); // its uuid; empty if the match isn't one of a tournament

// ---- of the running match
Request<RoundEnterResponseData> RoundEnter(const MatchTurn& turn);
Request<ThrowBallResponseData> ThrowBall(const MatchTurn& turn, ThrowBallRequestData data);
Request<UploadThrowDataResponseData> UploadThrowData(const MatchTurn& turn, UploadThrowDataRequestData data,
                                                     const std::string& record);
Request<RemoteRoundEnterResponseData> RemoteRoundEnter(const MatchTurn& turn);
Request<RemoteRoundCheckResponseData> RemoteRoundCheck(const MatchTurn& turn);
Request<SyncMatchDataResponseData> SyncMatchData(const MatchTurn& turn);
Request<MatchResultResponseData> MatchResult();
Request<LeaveMatchResponseData> LeaveMatch(bool isShutDown = false);

// ---- the club's chat. `chatId` is the newest message that the game has.
Request<SyncChatListResponse> SyncChatList(int chatId);
Request<SendMessageResponse> SendMessage(int chatId, EChatMsgType type, std::string message);
void TakeChatFrame(const ResponseWrapper& frame); // adds a chat message to the club's; ignores other frames

// ---- sent at once, and not answered
void BallOperation(const BallMoveData& move);
void SendEmoji(const MatchTurn& turn, int emojiId, float time);

// ---- Store the result of the match that MatchInfoKeeper names, and give the player its rewards. If the
// match has its result already, they change nothing.
void StoreOnlineResult(const MatchResultResponseData& result);
bool StoreMatchResult(const MatchResultResponse& result); // of any match; false if there was one already

}

}
