// What game and match server tell each other during an online match, on a socket that stays open. Each frame
// names its action, and carries one of the records below.
//
// Rounds and throws count from 1; `replayCount` is how often the last round was played again after a tie.
// Times are seconds. Those of a throw are told on the turn's clock, which begins when the player may aim.
// Masks of pins have bit i for pin i.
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
    TYPE(BallOperation, "BallOperation") /* not answered; the opponent hears of it */ \
    TYPE(ThrowBall, "ThrowBall") \
    TYPE(RemoteThrowBall, "RemoteThrowBall") /* from the server only */ \
    TYPE(UploadThrowData, "UploadThrowData") /* with the throw's record */ \
    TYPE(TransmitThrowData, "TransmitThrowData") /* from the server only, with the throw's record */ \
    TYPE(RemoteRoundEnter, "RemoteRoundEnter") \
    TYPE(RemoteRoundCheck, "RemoteRoundCheck") \
    TYPE(MatchResult, "MatchResult") \
    TYPE(LeaveMatch, "LeaveMatch") \
    TYPE(SendEmoji, "SendEmoji") /* not answered; the opponent hears of it */ \
    TYPE(FriendChallengeReady, "FriendChallengeReady") \
    TYPE(MatchEnd, "MatchEnd") /* from the server only */ \
    TYPE(OpponentAway, "OpponentAway") /* from the server only */ \
    TYPE(SyncMatchData, "SyncMatchData") \
    TYPE(InviteGift, "InviteGift") /* not sent: this and the next two go over HTTP */ \
    TYPE(InviteFriend, "InviteFriend") \
    TYPE(InviteRefesh, "InviteRefesh") \
    TYPE(SyncChatList, "SyncChatList") /* this and the next one are in ChatFrames.h */ \
    TYPE(SendMessage, "SendMessage")
// clang-format on
ENUM_WITH_TEXTS(EMessageType, MESSAGE_TYPES)

// Bytes a second on the slowest line on which matches are played. Nothing is sent again while it may still be
// on its way on such a line.
inline constexpr double kSlowLine = 4000;

using RequestBase = PlayerRequest;

// ---- before a match

struct MatchSearchRequestData : RequestBase {
    EMatchType matchType{};
    std::string tournamentUuid; // in tournaments
    std::int64_t betCoin = 0;   // in bets
    int sceneId = 0;            // the hall of the ladder: a SceneConfigData id
    DERIVED_FIELDS(RequestBase, matchType, tournamentUuid, betCoin, sceneId)
};

// An opponent is found.
struct MatchSearchResponseData : MatchResponse {
    bool firstThrow = false; // the player begins
    std::int64_t betCoin = 0;
    std::int64_t currentCoin = 0; // that the player has left after the fee
    // All of them, since those of the base are sent first.
    FIELDS(uuid, matchConfigId, opponentInfo, ballItem, pinItem, pinShape, firstThrow, betCoin, currentCoin)
};

struct MatchSearchCancelRequestData : RequestBase {
    EMatchType matchType{};
    std::string tournamentUuid;
    DERIVED_FIELDS(RequestBase, matchType, tournamentUuid)
};

struct MatchSearchCancelResponseData {
    bool cancelSuccess = false; // false: an opponent was found before, and the match goes on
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
    std::vector<int> ballIndexList; // the balls to choose from, by their places in the player's list
    int replayCount = 0;
    DERIVED_FIELDS(RequestBase, matchUuid, roundIndex, throwIndex, ballIndexList, replayCount)
};

struct RoundEnterResponseData {
    float roundElapsedTime = 0; // seconds since the turn has begun
    bool isTimeout = false;     // it is over already
    bool isLastChance = false;  // without a throw, the player loses the match
    FIELDS(roundElapsedTime, isTimeout, isLastChance)
};

// Sent as a number. Drag: the stick is drawn.
enum class EBallMoveType { Choose, Switch, Move, Drag };

// A step of choosing a ball and aiming, which the opponent sees at once.
struct BallMoveData {
    EBallMoveType type{};
    int ballIndex = 0;
    float time = 0;           // on the turn's clock
    float posX = 0, posY = 0; // of the ball across the lane, or how far the stick is drawn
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
    bool isTimeout = false; // the player hasn't thrown within the turn
    float releaseTime = 0;  // on the turn's clock
    XVector3 throwPos;
    int ballIndex = 0, replayCount = 0;
    ThrowParam throwParam;
    DERIVED_FIELDS(RequestBase, matchUuid, roundIndex, throwIndex, isTimeout, releaseTime, throwPos,
                   ballIndex, replayCount, throwParam)
};

using TimeoutResponseData = RoundThrowResponse; // only says whether the turn has ended without a throw
using ThrowBallResponseData = TimeoutResponseData;
using UploadThrowDataResponseData = TimeoutResponseData;
using RemoteRoundCheckResponseData = TimeoutResponseData;

struct UploadThrowDataRequestData : RequestBase {
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0;
    int pinStatus = 0, score = 0; // the fallen pins: their mask, and how many they are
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

// The opponent's turn has begun: what its player hears with RoundEnterResponseData.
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
    int relayCount = 0; // as `replayCount` elsewhere
    bool isOpponentAway = false;
    // On the turn's clock, which an outage may have stopped. Only while the player has to throw.
    std::optional<float> turnTime = {};
    bool mayLeave = false; // as below
    FIELDS(relayCount, isOpponentAway, turnTime, mayLeave)
};

// Sent whenever one of these changes.
struct OpponentAwayResponseData {
    bool isAway = false;   // the opponent's connection is lost, and there is no other one yet
    bool mayLeave = false; // leaving would cost the player nothing now
    FIELDS(isAway, mayLeave)
};

// ---- the end of a match

struct LeaveMatchRequestData : RequestBase {
    std::string matchUuid;
    // The game was closed, and couldn't ask the player first: a letter tells later what this has cost.
    bool isShutDown = false;
    DERIVED_FIELDS(RequestBase, matchUuid, isShutDown)
};
using LeaveMatchResponseData = EmptyResponse;
using MatchResultRequestData = MatchUuidRequestData;

// What isn't explained here is as in MatchResultResponse.
struct MatchResultResponseData {
    bool win = false, counts = true;
    std::optional<MatchRewardInfo> soloRewardInfo;
    std::optional<std::vector<RewardItem>> tourRewardList;
    int opponentEloScore = 0;
    int coldTime = 0;     // seconds until there are free reward cards again
    bool isLimit = false; // there is a limit to cards that videos open
    // Cards opened today, and the most: free ones, and those that videos open
    int soloFreeAwardCount = 0, soloMaxCount = 0;
    int adAwardCount = 0, adAwardMaxCount = 0;
    std::optional<TokenInfo> tokenInfo;
    bool firstFreeOpenCard = false; // a gold card is free, since it is the player's first victory
    std::int64_t bigWinTotalReward = 0;
    std::optional<std::vector<EloScene>> eloSceneList;
    std::vector<int> scores;
    bool isShort = false;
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
