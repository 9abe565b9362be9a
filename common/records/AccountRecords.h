// The player's account: state, bindings, settings and the guide's progress.
#pragma once
#include "common/records/ActivityRecords.h"
#include "common/records/ChallengeRecords.h"
#include "common/records/SeasonPassRecords.h"
#include "common/records/SeasonRecords.h"

namespace game {

using SyncDataRequest = PlayerRequest;

struct SyncDataResponse {
    int eloScore = 0;
    std::int64_t coin = 0, cash = 0;
    std::vector<EquipItem> ownedEquipList;
    std::vector<MaterialItem> materialList;
    std::vector<std::string> equipBallUuid;
    std::string equipPinUuid;
    std::optional<std::vector<FragmentSingleItem>> fragmentList;
    // Absent: as before.
    std::optional<int> matchCount;
    std::optional<bool> guideEquip; // as in LoginResponse
    std::optional<int> currentLevelId;
    std::optional<ServerActivityData> activitys;
    std::optional<int> userEloLevel;
    std::optional<std::vector<EloScene>> eloSceneList;
    std::optional<TokenInfo> tokenInfo;
    FIELDS(eloScore, coin, cash, ownedEquipList, materialList, equipBallUuid, equipPinUuid, fragmentList,
           matchCount, guideEquip, currentLevelId, activitys, userEloLevel, eloSceneList, tokenInfo)
};

using HeartbeatRequest = PlayerRequest;

struct HeartbeatResponse {
    std::string token;
    std::optional<std::vector<ChallengerInfo>> challengeFriend, challengeClub; // absent: as before
    int friendState = 0; // another one once others have changed the player's friends, requests or gifts
    // As in LoginResponse.
    int loginDayIndex = 0, eloSeason = 0;
    std::optional<int> questStatus;
    FIELDS(token, challengeFriend, challengeClub, friendState, loginDayIndex, eloSeason, questStatus)
};

struct BindAccountRequest {
    RequestPlayer requestPlayer;
    std::string bindId;
    FIELDS(requestPlayer, bindId)
};

struct BindAccountResponse {
    bool bindSuccess = false;
    FIELDS(bindSuccess)
};

struct SetLanguageRequest {
    RequestPlayer requestPlayer;
    std::string language;
    FIELDS(requestPlayer, language)
};

struct UploadFacebookInfoRequest {
    RequestPlayer requestPlayer;
    std::string facebookName;
    FIELDS(requestPlayer, facebookName)
};

struct UploadAntiUserIdRequest {
    RequestPlayer requestPlayer;
    std::string antiUserId, userName;
    FIELDS(requestPlayer, antiUserId, userName)
};

struct UploadAntiUserIdResponse {
    bool isSuccess = false;
    FIELDS(isSuccess)
};

enum class ETutorialType {
    PlayTutorial,
    OpenCard,
    Chest,
    EquipLevelup,
    EquipPin,
    TokenAward,
    TokenEffect,
    FragmentCompound,
    BallChange
};

struct FinishTutorialRequest {
    RequestPlayer requestPlayer;
    ETutorialType tutorialType{};
    FIELDS(requestPlayer, tutorialType)
};

}
