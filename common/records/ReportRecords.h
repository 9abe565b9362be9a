// What the game tells its makers: events, videos that were watched, letters, ratings and answers.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class LogEventType {
    Tutorial,
    BeginPurchase,
    PurchaseSuccess,
    PurchaseFail,
    BreezeUp, // after a match, the player goes to get stronger balls
    QuitGameUI,
    PlayerUnlockStep, // a feature has opened
    DeepLinkShare
};

struct EventLogRequest {
    RequestPlayer requestPlayer;
    LogEventType eventType{};
    std::string stringParam; // details, by type
    FIELDS(requestPlayer, eventType, stringParam)
};

enum class EVideoActivity {
    VideoButtonShow,
    VideoButtonClick,
    VideoNetworkRequest,
    VideoNetworkSuccess,
    VideoNetworkFail,
    VideoFillTime,
    VideoPlayTime,
    VideoReward,
    FailedToPlay
};

struct VideoEventRequest {
    RequestPlayer requestPlayer;
    EVideoActivity activity{};
    EVideoChannel channel{};
    float time = 0; // seconds that it took, where the activity is about time
    FIELDS(requestPlayer, activity, channel, time)
};

// The player writes to the makers.
struct ContactRequest {
    RequestPlayer requestPlayer;
    std::string email, content, productName, appPackage, channel, version, country, deviceInfo;
    FIELDS(requestPlayer, email, content, productName, appPackage, channel, version, country, deviceInfo)
};

struct RateRequest {
    RequestPlayer requestPlayer;
    int rate = 0; // stars
    FIELDS(requestPlayer, rate)
};

struct AnswerQuestRequest {
    RequestPlayer requestPlayer;
    int questId = 0, answer = 0;
    FIELDS(requestPlayer, questId, answer)
};

struct AnswerQuestResponse {
    std::optional<RewardItem> rewardItem;
    FIELDS(rewardItem)
};

// No game asks this, and no server answers.
using MainStayPlayRequest = PlayerRequest;
struct MainStayPlayResponse {
    int mainLadder = 0, tournament = 0, fun = 0;
    FIELDS(mainLadder, tournament, fun)
};

}
