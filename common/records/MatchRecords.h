// Matches, turn by turn, and what they bring.
#pragma once
#include "common/records/SeasonRecords.h"

namespace game {

struct MatchRewardInfo {
    int winScore = 0;
    CurrencyType currencyType{};
    std::int64_t winNum = 0;
    std::int64_t coinBonus = 0; // of these, by the pins and balls that were taken along
    std::vector<Item> cardItems;
    FIELDS(winScore, currencyType, winNum, coinBonus, cardItems)
};

struct MatchRequest {
    RequestPlayer requestPlayer;
    EMatchType matchType{};
    std::string tournamentUuid;
    FIELDS(requestPlayer, matchType, tournamentUuid)
};

struct MatchResponse {
    std::string uuid;
    int matchConfigId = 0;
    std::optional<PlayerInfo> opponentInfo;
    std::vector<EquipItem> ballItem;
    std::optional<EquipItem> pinItem;
    int pinShape = 0;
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
    bool counts = true; // false: nothing is won or lost by it
    std::optional<MatchRewardInfo> soloRewardInfo;
    std::vector<RewardItem> tourRewardList;
    int opponentEloScore = 0, ballExpAdd = 0, ballExpAfter = 0, leftFreeAwardCount = 0;
    std::int64_t bigWinTotalReward = 0;
    std::vector<EloScene> eloSceneList;
    std::vector<int> scores; // the player's own and the opponent's, from the match server only
    bool isShort = false;    // somebody has lost by leaving it, too early for a victory
    FIELDS(win, counts, soloRewardInfo, tourRewardList, opponentEloScore, ballExpAdd, ballExpAfter,
           leftFreeAwardCount, bigWinTotalReward, eloSceneList, scores, isShort)
};

struct MatchLeaveRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    FIELDS(requestPlayer, matchUuid)
};

struct MatchLeaveResponse {
    int eloScoreMinus = 0, eloScoreAfter = 0;
    FIELDS(eloScoreMinus, eloScoreAfter)
};

struct RoundEnterRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0, realRoundIndex = 0;
    FIELDS(requestPlayer, matchUuid, roundIndex, throwIndex, realRoundIndex)
};

struct RoundEnterResponse {
    bool shouldWait = false;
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
    bool isTimeout = false;
    int pinStatus = 0, score = 0;
    float finishTime = 0;
    int replayCount = 0;
    FIELDS(requestPlayer, matchUuid, roundIndex, throwIndex, isTimeout, pinStatus, score, finishTime,
           replayCount)
};

struct RoundThrowResponse {
    bool isTimeout = false;
    FIELDS(isTimeout)
};

struct ThrowDataRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int roundIndex = 0, throwIndex = 0, replayCount = 0;
    FIELDS(requestPlayer, matchUuid, roundIndex, throwIndex, replayCount)
};

struct ThrowDataResponse {
    bool isTimeout = false;
    int pinStatus = 0;
    float finishTime = 0;
    std::vector<int> throwData; // bytes
    FIELDS(isTimeout, pinStatus, finishTime, throwData)
};

struct SendEmojiRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int emojiId = 0;
    FIELDS(requestPlayer, matchUuid, emojiId)
};

struct GetOpponentEmojiRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    FIELDS(requestPlayer, matchUuid)
};

struct GetOpponentEmojiResponse {
    std::vector<int> emojiIdList;
    bool leave = false, challengeAgain = false;
    std::string matchUuid;
    int matchConfigId = 0, pinShape = 0;
    FIELDS(emojiIdList, leave, challengeAgain, matchUuid, matchConfigId, pinShape)
};

struct OpenCardRequest {
    RequestPlayer requestPlayer;
    std::string matchUuid;
    int cardIndex = 0;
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
