// Requests of games that play matches over HTTP, turn by turn, and the replies; and what a match brings, on
// whatever connection. Matches over a websocket have the frames of MatchFrames.h instead. Rounds and throws
// count from 1, and times are seconds.
//
// After a tie, the last round is played again: `replayCount` tells how often it was so far. `realRoundIndex`
// is the sum of it and `roundIndex`.
#pragma once
#include "common/records/SeasonRecords.h"

namespace game {

struct MatchRewardInfo {
    int winScore = 0; // points of the rating, or of the club in its matches; negative when they are lost
    CurrencyType currencyType{};
    std::int64_t winNum = 0;     // coins or cash
    std::int64_t coinBonus = 0;  // the part of `winNum` that the player's pins and balls have added
    std::vector<Item> cardItems; // what can lie under the reward cards
    FIELDS(winScore, currencyType, winNum, coinBonus, cardItems)
};

struct MatchRequest {
    RequestPlayer requestPlayer;
    EMatchType matchType{};
    std::string tournamentUuid;
    FIELDS(requestPlayer, matchType, tournamentUuid)
};

// A match that is about to begin.
struct MatchResponse {
    std::string uuid;
    int matchConfigId = 0; // its row: a TournamentConfigData in tournaments, else an EloData
    std::optional<PlayerInfo> opponentInfo;
    std::vector<EquipItem> ballItem;  // the opponent's
    std::optional<EquipItem> pinItem; // the opponent's
    int pinShape = 0;                 // where the pins stand: a PinLayoutData id
    FIELDS(uuid, matchConfigId, opponentInfo, ballItem, pinItem, pinShape)
};

struct MatchSearchCancelResponse {
    bool cancelSuccess = false;
    std::optional<MatchResponse> matchInfo;
    FIELDS(cancelSuccess, matchInfo)
};

struct MatchResultRequest {
    RequestPlayer requestPlayer;
    std::string uuid;
    FIELDS(requestPlayer, uuid)
};

struct MatchResultResponse {
    bool win = false;
    bool counts = true; // false: nothing is won or lost by this match
    std::optional<MatchRewardInfo> soloRewardInfo;
    std::vector<RewardItem> tourRewardList; // in tournaments
    int opponentEloScore = 0, ballExpAdd = 0, ballExpAfter = 0;
    int leftFreeAwardCount = 0;         // free reward cards opened today, in spite of its name
    std::int64_t bigWinTotalReward = 0; // coins that the player has won in bets so far
    std::vector<EloScene> eloSceneList;
    std::vector<int> scores; // the player's own and the opponent's, from the match server only
    bool isShort = false;    // somebody has left so early that it is no victory for the other one
    FIELDS(win, counts, soloRewardInfo, tourRewardList, opponentEloScore, ballExpAdd, ballExpAfter,
           leftFreeAwardCount, bigWinTotalReward, eloSceneList, scores, isShort)
};

// For requests that only name their match.
struct MatchUuidRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    FIELDS(requestPlayer, matchUuid)
};
using MatchLeaveRequest = MatchUuidRequest;
struct MatchLeaveResponse {
    int eloScoreMinus = 0, eloScoreAfter = 0; // points of the rating that this costs, and that are left
    FIELDS(eloScoreMinus, eloScoreAfter)
};

struct RoundEnterRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0;
    int realRoundIndex = 0;
    FIELDS(requestPlayer, matchUuid, roundIndex, throwIndex, realRoundIndex)
};

struct RoundEnterResponse {
    bool shouldWait = false; // the opponent hasn't come to this round yet: ask how long by a WaitDelayRequest
    FIELDS(shouldWait)
};

struct WaitDelayRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int roundIndex = 0;
    FIELDS(requestPlayer, matchUuid, roundIndex)
};

struct WaitDelayResponse {
    float waitTime = 0; // seconds to wait
    FIELDS(waitTime)
};

struct RoundThrowRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0;
    bool isTimeout = false; // the player hasn't thrown in time
    int pinStatus = 0;      // a mask of the fallen pins
    int score = 0;          // how many
    float finishTime = 0;   // when the last pin has come to rest
    int replayCount = 0;
    FIELDS(requestPlayer, matchUuid, roundIndex, throwIndex, isTimeout, pinStatus, score, finishTime,
           replayCount)
};

struct RoundThrowResponse {
    bool isTimeout = false; // the turn has ended without a throw
    FIELDS(isTimeout)
};

// Asks for the opponent's throw.
struct ThrowDataRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0, replayCount = 0;
    FIELDS(requestPlayer, matchUuid, roundIndex, throwIndex, replayCount)
};

struct ThrowDataResponse {
    bool isTimeout = false;
    int pinStatus = 0; // a mask of the fallen pins
    float finishTime = 0;
    std::vector<int> throwData; // the record of the throw, each byte as a number
    FIELDS(isTimeout, pinStatus, finishTime, throwData)
};

struct SendEmojiRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int emojiId = 0;
    FIELDS(requestPlayer, matchUuid, emojiId)
};

using GetOpponentEmojiRequest = MatchUuidRequest;
struct GetOpponentEmojiResponse {
    std::vector<int> emojiIdList; // that the player hasn't seen yet
    bool leave = false;           // the opponent has left
    bool challengeAgain = false;  // the opponent wants another match. If both do, it is this one:
    std::string matchUuid;
    int matchConfigId = 0, pinShape = 0;
    FIELDS(emojiIdList, leave, challengeAgain, matchUuid, matchConfigId, pinShape)
};

// Opens one of the reward cards after a match.
struct OpenCardRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int cardIndex = 0; // negative for a free card, else the place of a gold one
    bool isWatchAd = false;
    FIELDS(requestPlayer, matchUuid, cardIndex, isWatchAd)
};

struct OpenCardResponse {
    std::optional<RewardItem> rewardItem;
    std::int64_t coin = 0, cash = 0;
    int soloFreeAwardCount = 0, adAwardCount = 0; // opened today, as in MatchResultResponseData
    FIELDS(rewardItem, coin, cash, soloFreeAwardCount, adAwardCount)
};

}
