// What players see of each other, and how they choose their picture and country.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct CareerData {
    int bestScore = 0, lastSeasonScore = 0; // ratings: the highest ever, and at the end of the last season
    int soloWin = 0, tourChampion = 0;      // victories in matches and in tournaments
    int totalStrike = 0, totalSpare = 0;
    std::int64_t coinCost = 0; // spent so far
    int cashCost = 0;          // spent so far
    int matchWinRecord = 0;    // the most victories in a row
    float winRatio = 0;        // percent of all matches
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
    std::vector<EquipItem> ball; // that the player plays with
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
    std::int64_t cash = 0; // that the player has left
    FIELDS(nationId, cash)
};

}
