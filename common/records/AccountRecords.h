// Requests about the player's account after the sign-in, and their replies: what the player has, sign-ins of
// other providers that are bound to it, settings, and how far the guide for new players has come.
#pragma once
#include "common/records/ActivityRecords.h"
#include "common/records/ChallengeRecords.h"
#include "common/records/SeasonPassRecords.h"
#include "common/records/SeasonRecords.h"

namespace game {

using SyncDataRequest = PlayerRequest;

// All that the player has, asked for again after a reply was lost.
struct SyncDataResponse {
    int eloScore = 0; // the rating
    std::int64_t coin = 0, cash = 0;
    std::vector<EquipItem> ownedEquipList;
    std::vector<MaterialItem> materialList;
    std::vector<std::string> equipBallUuid;
    std::string equipPinUuid;
    std::optional<std::vector<FragmentSingleItem>> fragmentList;
    // The rest stays as the game knows it when it is absent.
    std::optional<int> matchCount;
    std::optional<bool> guideEquip; // a step of the guide is still to be shown
    std::optional<int> currentLevelId;
    std::optional<ServerActivityData> activitys;
    std::optional<int> userEloLevel;
    std::optional<std::vector<EloScene>> eloSceneList;
    std::optional<TokenInfo> tokenInfo;
    FIELDS(eloScore, coin, cash, ownedEquipList, materialList, equipBallUuid, equipPinUuid, fragmentList,
           matchCount, guideEquip, currentLevelId, activitys, userEloLevel, eloSceneList, tokenInfo)
};

using HeartbeatRequest = PlayerRequest;

// Games send a heartbeat every 15 seconds, and hear what has happened meanwhile.
struct HeartbeatResponse {
    std::string token; // of the sign-in
    // Friends and members of the club who challenge the player; absent: the same as before.
    std::optional<std::vector<ChallengerInfo>> challengeFriend, challengeClub;
    int friendState = 0; // a new number once others have changed the player's friends, requests or gifts
    // Days of play, season of the ladder, and questions answered: see LoginResponse.
    int loginDayIndex = 0, eloSeason = 0;
    std::optional<int> questStatus;
    FIELDS(token, challengeFriend, challengeClub, friendState, loginDayIndex, eloSeason, questStatus)
};

struct BindAccountRequest {
    RequestPlayer requestPlayer;
    std::string bindId; // the player's id at the other provider
    FIELDS(requestPlayer, bindId)
};

struct BindAccountResponse {
    bool bindSuccess = false;
    FIELDS(bindSuccess)
};

struct SetLanguageRequest {
    RequestPlayer requestPlayer;
    std::string language; // its code
    FIELDS(requestPlayer, language)
};

struct UploadFacebookInfoRequest {
    RequestPlayer requestPlayer;
    std::string facebookName;
    FIELDS(requestPlayer, facebookName)
};

// The ids are those of a service that checks real names, for the limits of minors' playing time.
struct UploadAntiUserIdRequest {
    RequestPlayer requestPlayer;
    std::string antiUserId, userName;
    FIELDS(requestPlayer, antiUserId, userName)
};

struct UploadAntiUserIdResponse {
    bool isSuccess = false;
    FIELDS(isSuccess)
};

enum class ETutorialType { // the steps of the guide; sent as numbers, so new ones come last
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
