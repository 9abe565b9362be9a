// Requests about the fun modes, which are games of their own with a few tries a day, and their replies.
#pragma once
#include "common/records/TriesRequest.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class ScoreGrade { C, B, A, S };

struct FunPlayInfo {
    FunPlayType type{};
    bool isOpen = false;
    std::int64_t timeRemain = 0;             // seconds that it stays open
    int freePlayCnt = 0, watchAdPlayCnt = 0; // tries left: free ones, and those that a video brings
    int bestScore = 0;
    FIELDS(type, isOpen, timeRemain, freePlayCnt, watchAdPlayCnt, bestScore)
};

using FunPlayInfoRequest = TriesRequest;
struct FunPlayInfoResponse {
    std::vector<FunPlayInfo> funPlayInfos;
    std::int64_t openCountdown = 0; // seconds until all of them open
    FIELDS(funPlayInfos, openCountdown)
};

// The player has watched a video for another try.
struct FunPlayWatchAdRequest {
    RequestPlayer requestPlayer;
    FunPlayType funPlayType{};
    FIELDS(requestPlayer, funPlayType)
};

struct FunPlayWatchAdResponse {
    std::optional<FunPlayInfo> funPlayInfo;
    FIELDS(funPlayInfo)
};

using FunPlayStartRequest = FunPlayWatchAdRequest;
using FunPlayStartResponse = FunPlayWatchAdResponse;

struct FunPlayUploadResultRequest {
    RequestPlayer requestPlayer;
    FunPlayType funPlayType{};
    int score = 0;
    FIELDS(requestPlayer, funPlayType, score)
};

struct FunPlayUploadResultResponse {
    int score = 0;
    ScoreGrade grade{};
    std::optional<FunPlayInfo> funPlayInfo;
    std::optional<RewardItem> rewardItem;
    FIELDS(score, grade, funPlayInfo, rewardItem)
};

}
