// What the game asks the match server. Each is made with what it needs to say now; whoever makes it sends it:
//
//     search = BattleRequests::MatchSearch();
//     search->OnResponse(Guarded(this, &MatchSearchWindow::OnMatchSearchCallback)).SendUntilManualAbort(3);
//
// What a success changes in the keepers has happened by then.
#pragma once
#include "common/records/ChatFrames.h"
#include "game/net/BattleRequest.h"

namespace game {

struct MatchTurn { // with what all requests of a throw begin
    int roundIndex = 0, throwIndex = 0, replayCount = 0;
    bool operator==(const MatchTurn&) const = default;
};

namespace BattleRequests {

template <class Reply> using Request = std::shared_ptr<GameRequestBase<Reply>>;

// ---- before a match, as MatchInfoKeeper describes it
Request<MatchSearchResponseData> MatchSearch();
Request<MatchSearchCancelResponseData> MatchSearchCancel();
Request<FriendChallengeReadyResponseData> FriendChallengeReady(); // to the challenge that is accepted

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

// ---- the club's chat; `chatId` is the newest message that it holds
Request<SyncChatListResponse> SyncChatList(int chatId);
Request<SendMessageResponse> SendMessage(int chatId, EChatMsgType type, std::string message);
void TakeChatFrame(const ResponseWrapper& frame); // for each frame: messages go to the club

// ---- told, not asked
void BallOperation(const BallMoveData& move);
void SendEmoji(const MatchTurn& turn, int emojiId, float time);

// ---- the result of the match that MatchInfoKeeper names; its rewards are given once
void StoreMatchResult(const MatchResultResponseData& result);
bool StoreMatchResult(const MatchResultResponse& result); // what all kinds of match have; false: again

}

}
