// What game and match server tell each other on their socket, except for chat. Rounds and throws count from
// 1; `replayCount` is how often the last round was played again after a tie. Times are seconds.
#pragma once
#include "common/records/MatchRecords.h"
#include "common/records/SeasonPassRecords.h"
#include "common/records/ThrowParam.h"
#include "engine/base/EnumTexts.h"

namespace game {

// clang-format off
#define MESSAGE_TYPES(TYPE) /* with the action that a frame names */ \
    TYPE(MatchSearch, "MatchSearch") \
    TYPE(MatchSearchCancel, "MatchSearchCancel") \
    TYPE(RoundEnter, "RoundEnter") \
    TYPE(BallOperation, "BallOperation")         /* not answered; the opponent hears of it */ \
    TYPE(ThrowBall, "ThrowBall") \
    TYPE(RemoteThrowBall, "RemoteThrowBall")     /* from the server only */ \
    TYPE(UploadThrowData, "UploadThrowData")     /* with the throw's record */ \
    TYPE(TransmitThrowData, "TransmitThrowData") /* from the server only, with the throw's record */ \
    TYPE(RemoteRoundEnter, "RemoteRoundEnter") \
    TYPE(RemoteRoundCheck, "RemoteRoundCheck") \
    TYPE(MatchResult, "MatchResult") \
    TYPE(LeaveMatch, "LeaveMatch") \
    TYPE(SendEmoji, "SendEmoji")                 /* not answered; the opponent hears of it */ \
    TYPE(FriendChallengeReady, "FriendChallengeReady") \
    TYPE(MatchEnd, "MatchEnd")                   /* from the server only */ \
    TYPE(OpponentAway, "OpponentAway")           /* from the server only */ \
    TYPE(SyncMatchData, "SyncMatchData") \
    TYPE(InviteGift, "InviteGift") \
    TYPE(InviteFriend, "InviteFriend") \
    TYPE(InviteRefesh, "InviteRefesh") \
    TYPE(SyncChatList, "SyncChatList") \
    TYPE(SendMessage, "SendMessage")
// clang-format on
ENUM_WITH_TEXTS(EMessageType, MESSAGE_TYPES)

// Bytes a second on the slowest line on which matches are played. What it may still carry isn't sent again.
inline constexpr double kSlowLine = 4000;

struct RequestBase {
    RequestPlayer requestPlayer;
    FIELDS(requestPlayer)
};

// ---- before a match

struct MatchSearchRequestData : RequestBase {
    EMatchType matchType{};
    std::string tournamentUuid; // in tournaments
    std::int64_t betCoin = 0;
    int sceneId = 0;
    DERIVED_FIELDS(RequestBase, matchType, tournamentUuid, betCoin, sceneId)
};

struct MatchSearchResponseData : MatchResponse {
    bool firstThrow = false;
    std::int64_t betCoin = 0, currentCoin = 0;
    FIELDS(uuid, matchConfigId, opponentInfo, ballItem, pinItem, pinShape, firstThrow, betCoin, currentCoin)
};

struct MatchSearchCancelRequestData : RequestBase {
    EMatchType matchType{};
    std::string tournamentUuid;
    DERIVED_FIELDS(RequestBase, matchType, tournamentUuid)
};

struct MatchSearchCancelResponseData {
    bool cancelSuccess = false;
    FIELDS(cancelSuccess)
};

// For every request that only names its match.
struct MatchUuidRequestData : RequestBase {
    std::string matchUuid;
    DERIVED_FIELDS(RequestBase, matchUuid)
};

using FriendChallengeReadyRequestData = MatchUuidRequestData;

struct FriendChallengeReadyResponseData {
    bool firstThrow = false;
    FIELDS(firstThrow)
};

// ---- the player's own throws

struct RoundEnterRequestData : RequestBase {
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0;
    std::vector<int> ballIndexList;
    int replayCount = 0;
    DERIVED_FIELDS(RequestBase, matchUuid, roundIndex, throwIndex, ballIndexList, replayCount)
};

struct RoundEnterResponseData {
    float roundElapsedTime = 0; // of this turn
    bool isTimeout = false;     // it is over already
    bool isLastChance = false;  // without a throw, the match is lost
    FIELDS(roundElapsedTime, isTimeout, isLastChance)
};

enum class EBallMoveType { Choose, Switch, Move, Drag };

struct BallMoveData {
    EBallMoveType type{};
    int ballIndex = 0;
    float time = 0; // on the turn's clock
    float posX = 0, posY = 0;
    int roundIndex = 0, throwIndex = 0;
    FIELDS(type, ballIndex, time, posX, posY, roundIndex, throwIndex)
};

struct BallOperationRequestData : RequestBase {
    std::string matchUuid;
    BallMoveData ballOperation;
    DERIVED_FIELDS(RequestBase, matchUuid, ballOperation)
};

struct ThrowBallRequestData : RequestBase {
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0;
    bool isTimeout = false; // the turn's end has thrown it
    float releaseTime = 0;  // on the turn's clock
    XVector3 throwPos;
    int ballIndex = 0, replayCount = 0;
    ThrowParam throwParam;
    DERIVED_FIELDS(RequestBase, matchUuid, roundIndex, throwIndex, isTimeout, releaseTime, throwPos,
                   ballIndex, replayCount, throwParam)
};

struct TimeoutResponseData {
    bool isTimeout = false;
    FIELDS(isTimeout)
};
using ThrowBallResponseData = TimeoutResponseData;
using UploadThrowDataResponseData = TimeoutResponseData;
using RemoteRoundCheckResponseData = TimeoutResponseData;

struct UploadThrowDataRequestData : RequestBase {
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0;
    int pinStatus = 0, score = 0;
    float finishTime = 0;
    int replayCount = 0;
    DERIVED_FIELDS(RequestBase, matchUuid, roundIndex, throwIndex, pinStatus, score, finishTime, replayCount)
};

// ---- the opponent's throws

struct RemoteRoundRequestData : RequestBase {
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0, replayCount = 0;
    DERIVED_FIELDS(RequestBase, matchUuid, roundIndex, throwIndex, replayCount)
};
using RemoteRoundEnterRequestData = RemoteRoundRequestData;
using RemoteRoundCheckRequestData = RemoteRoundRequestData;

struct RemoteRoundEnterResponseData {
    float roundElapsedTime = 0;
    std::vector<int> ballIndexList;
    bool isTimeout = false;
    FIELDS(roundElapsedTime, ballIndexList, isTimeout)
};

struct BallOperationResponseData {
    std::vector<BallMoveData> ballOperation; // of one throw
    FIELDS(ballOperation)
};

struct RemoteThrowResponseData {
    int roundIndex = 0, throwIndex = 0;
    float releaseTime = 0;
    XVector3 throwPos;
    bool isTimeout = false;
    ThrowParam throwParam;
    FIELDS(roundIndex, throwIndex, releaseTime, throwPos, isTimeout, throwParam)
};

struct TransmitThrowDataResponseData {
    int roundIndex = 0, throwIndex = 0;
    int pinStatus = 0, score = 0;
    float finishTime = 0;
    FIELDS(roundIndex, throwIndex, pinStatus, score, finishTime)
};

// ---- beside the throws

struct EmojiRequestData : RequestBase {
    std::string matchUuid;
    int emojiId = 0, roundIndex = 0, throwIndex = 0;
    float time = 0;
    DERIVED_FIELDS(RequestBase, matchUuid, emojiId, roundIndex, throwIndex, time)
};

struct EmojiResponseData {
    int emojiId = 0, roundIndex = 0, throwIndex = 0;
    float time = 0;
    FIELDS(emojiId, roundIndex, throwIndex, time)
};

struct SyncMatchDataRequestData : RequestBase {
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0;
    DERIVED_FIELDS(RequestBase, matchUuid, roundIndex, throwIndex)
};

struct SyncMatchDataResponseData {
    int relayCount = 0; // how often the last round has been played again
    bool isOpponentAway = false;
    std::optional<float> turnTime =
        {};                // seconds, while the player is to throw: an outage may have stopped it
    bool mayLeave = false; // as below
    FIELDS(relayCount, isOpponentAway, turnTime, mayLeave)
};

struct OpponentAwayResponseData { // whenever one of them changes
    bool isAway = false;          // their connection is lost, and there is no other one yet
    bool mayLeave = false;        // the player, at no cost
    FIELDS(isAway, mayLeave)
};

// ---- its end

struct LeaveMatchRequestData : RequestBase {
    std::string matchUuid;
    bool isShutDown = false; // the player hasn't been asked, and reads later what it has cost
    DERIVED_FIELDS(RequestBase, matchUuid, isShutDown)
};
using LeaveMatchResponseData = EmptyResponse;
using MatchResultRequestData = MatchUuidRequestData;

struct MatchResultResponseData {
    bool win = false;
    bool counts = true; // false: nothing is won or lost by it
    std::optional<MatchRewardInfo> soloRewardInfo;
    std::optional<std::vector<RewardItem>> tourRewardList;
    int opponentEloScore = 0;
    int coldTime = 0;     // until the next free reward card
    bool isLimit = false; // videos bring adAwardMaxCount cards a day at most
    int soloFreeAwardCount = 0, soloMaxCount = 0;
    int adAwardCount = 0, adAwardMaxCount = 0;
    std::optional<TokenInfo> tokenInfo;
    bool firstFreeOpenCard = false;
    std::int64_t bigWinTotalReward = 0;
    std::optional<std::vector<EloScene>> eloSceneList;
    std::vector<int> scores; // the player's own and the opponent's
    bool isShort = false;    // somebody has lost by leaving it, too early for a victory
    FIELDS(win, counts, soloRewardInfo, tourRewardList, opponentEloScore, coldTime, isLimit,
           soloFreeAwardCount, soloMaxCount, adAwardCount, adAwardMaxCount, tokenInfo, firstFreeOpenCard,
           bigWinTotalReward, eloSceneList, scores, isShort)
};

enum class EMatchEndReason { None, PlayerDisconnected, PlayerLeave, OpponentDisconnected, OpponentLeave };

struct MatchEndResponseData : MatchResultResponseData {
    EMatchEndReason reason{};
    DERIVED_FIELDS(MatchResultResponseData, reason)
};

}
