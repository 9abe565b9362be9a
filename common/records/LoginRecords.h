// Signing in, and all that the player has then.
#pragma once
#include "common/records/ActivityRecords.h"
#include "common/records/InviteRecords.h"
#include "common/records/MatchRecords.h"
#include "common/records/SeasonPassRecords.h"
#include "common/records/SeasonRecords.h"
#include "common/records/ServerConfigRecords.h"
#include "common/records/ShopRecords.h"

namespace game {

struct LoginRequest {
    std::string deviceId, country, platform;
    std::string facebookId; // or the id of another provider; empty for guests
    std::string language, email, ansToken, version, channel, adjust_adid, adjust_idfa, adjust_gps_adid;
    std::int64_t timeStamp = 0; // Unix time in seconds
    std::string wechatAvatar, configVersion;
    FIELDS(deviceId, country, platform, facebookId, language, email, ansToken, version, channel, adjust_adid,
           adjust_idfa, adjust_gps_adid, timeStamp, wechatAvatar, configVersion)
};

struct LoginResponse {
    std::string name;
    int nationId = 0, eloScore = 0;
    std::string userId;
    std::int64_t coin = 0, cash = 0;
    std::vector<EquipItem> ownedEquipList;
    std::vector<FragmentSingleItem> fragmentList;
    std::vector<MaterialItem> materialList;
    int currentLevelId = 0; // the highest passed; -1: none
    std::string token, facebookId;
    int avatarId = 0;
    int loginDayIndex = 0; // from 1
    std::optional<SeasonRewardInfo> seasonRewardInfo;
    std::vector<std::string> equipBallUuids;
    std::string equipPinUuid;
    // Steps of the guide still to be shown.
    bool guideTutorial = false, guideOpenCard = false, guideChest = false, guideEquip = false,
         guideEquipPin = false, guideToken = false, guideTokenEffect = false, guideFragmentCompound = false,
         guideBallChangePos = false;
    int videoRemainCnt = 0; // today
    int questStatus = 0;    // a bit for each question answered; negative: no questions
    int matchCount = 0, drunkPlay = 0, dominoPlay = 0, strikePlay = 0, equipLevelupCnt = 0;
    bool rated = false, firstBindFacebook = false;
    std::vector<int> characterId; // one of them becomes the player's picture
    std::optional<ShopInfoResponse> shopInfo;
    std::vector<ShopPackage> novicePackage;
    bool displayCompareToggle = false;
    std::vector<GameConfig> configList;
    std::vector<GameResource> resourceList;
    std::string configVersion;
    int freeAwardColdTime = 0;
    std::optional<TokenInfo> tokenInfo;
    int resetSubsType = 0;
    std::string antiUserId;
    int consumeMoney = 0;
    std::optional<ServerActivityData> activitys;
    bool limitGiftDot = false, subscriptionSwitch = false;
    std::optional<InviteData> inviteData;
    bool antiAddictionSwitch = false, isAmerica = false;
    std::optional<std::vector<int>> unlockInfo; // Features; absent: as the device remembers
    std::int64_t bigWinTotalReward = 0;
    bool isUnlockSystemWork = false;
    int tag = 0; // an ETagType: Newtag plays in the league
    std::vector<EloScene> eloSceneList;
    int eloSeason = 0, userEloLevel = 0;
    FIELDS(name, nationId, eloScore, userId, coin, cash, ownedEquipList, fragmentList, materialList,
           currentLevelId, token, facebookId, avatarId, loginDayIndex, seasonRewardInfo, equipBallUuids,
           equipPinUuid, guideTutorial, guideOpenCard, guideChest, guideEquip, guideEquipPin, guideToken,
           guideTokenEffect, guideFragmentCompound, guideBallChangePos, videoRemainCnt, questStatus,
           matchCount, drunkPlay, dominoPlay, strikePlay, equipLevelupCnt, rated, firstBindFacebook,
           characterId, shopInfo, novicePackage, displayCompareToggle, configList, resourceList,
           configVersion, freeAwardColdTime, tokenInfo, resetSubsType, antiUserId, consumeMoney, activitys,
           limitGiftDot, subscriptionSwitch, inviteData, antiAddictionSwitch, isAmerica, unlockInfo,
           bigWinTotalReward, isUnlockSystemWork, tag, eloSceneList, eloSeason, userEloLevel)
};

}
