// How players show themselves to others.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct CareerData {
    int bestScore = 0, lastSeasonScore = 0, soloWin = 0, tourChampion = 0, totalStrike = 0, totalSpare = 0;
    std::int64_t coinCost = 0;
    int cashCost = 0, matchWinRecord = 0;
    float winRatio = 0;
    FIELDS(bestScore, lastSeasonScore, soloWin, tourChampion, totalStrike, totalSpare, coinCost, cashCost,
           matchWinRecord, winRatio)
};

struct ViewPlayerInfoRequest {
    RequestPlayer requestPlayer;
    std::string playerUserId;
    FIELDS(requestPlayer, playerUserId)
};

struct ViewPlayerInfoResponse {
    std::optional<PlayerInfo> playerInfo;
    std::optional<CareerData> careerData;
    std::vector<EquipItem> ball;
    std::optional<EquipItem> pin;
    FIELDS(playerInfo, careerData, ball, pin)
};

struct ChangeAvatarRequest {
    RequestPlayer requestPlayer;
    int avatarId = 0;
    FIELDS(requestPlayer, avatarId)
};

struct ChangeAvatarResponse {
    int avatarId = 0;
    FIELDS(avatarId)
};

struct ChangeNationRequest {
    RequestPlayer requestPlayer;
    int nationId = 0;
    FIELDS(requestPlayer, nationId)
};

struct ChangeNationResponse {
    int nationId = 0;
    std::int64_t cash = 0;
    FIELDS(nationId, cash)
};

}
