// The sign-in, and its reply: all that the player has, what the guide still shows, and what the server
// offers.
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
    std::string language, email;
    std::string ansToken; // by which a push service finds the device
    // As in RequestPlayer, and so is configVersion.
    std::string version, channel, adjust_adid, adjust_idfa, adjust_gps_adid;
    std::int64_t timeStamp = 0; // Unix time in seconds
    std::string wechatAvatar;   // the address of a picture
    std::string configVersion;
    FIELDS(deviceId, country, platform, facebookId, language, email, ansToken, version, channel, adjust_adid,
           adjust_idfa, adjust_gps_adid, timeStamp, wechatAvatar, configVersion)
};

struct LoginResponse {
    std::string name;
    int nationId = 0, eloScore = 0; // eloScore: the rating
    std::string userId;
    std::int64_t coin = 0, cash = 0;
    std::vector<EquipItem> ownedEquipList;
    std::vector<FragmentSingleItem> fragmentList;
    std::vector<MaterialItem> materialList;
    int currentLevelId = 0; // the highest passed; -1: none
    std::string token;      // for all requests from now on
    std::string facebookId;
    int avatarId = 0;
    int loginDayIndex = 0;                            // on how many days the player has been here
    std::optional<SeasonRewardInfo> seasonRewardInfo; // of a season that has ended since the last sign-in
    // The balls and pins that the player plays with.
    std::vector<std::string> equipBallUuids;
    std::string equipPinUuid;
    // Steps of the guide still to be shown.
    bool guideTutorial = false, guideOpenCard = false, guideChest = false, guideEquip = false,
         guideEquipPin = false, guideToken = false, guideTokenEffect = false, guideFragmentCompound = false,
         guideBallChangePos = false;
    int videoRemainCnt = 0; // videos that still bring a reward today
    int questStatus = 0;    // a bit for each question answered; negative: no questions
    // How often the player has played matches and the three fun modes, and improved a ball.
    int matchCount = 0, drunkPlay = 0, dominoPlay = 0, strikePlay = 0, equipLevelupCnt = 0;
    bool rated = false;             // the player has rated the game
    bool firstBindFacebook = false; // this sign-in has bound the account to Facebook
    std::vector<int> characterId;   // one of them becomes the player's picture
    std::optional<ShopInfoResponse> shopInfo;
    std::vector<ShopPackage> novicePackage; // offers for beginners
    bool displayCompareToggle = false;      // whether balls can be compared
    std::vector<GameConfig> configList;     // design tables, as the server has them
    std::vector<GameResource> resourceList; // texts, pictures and fonts, the same way
    std::string configVersion;              // changes with any of these files
    int freeAwardColdTime = 0;              // seconds until the next free reward card
    std::optional<TokenInfo> tokenInfo;
    int resetSubsType = 0;  // nothing reads this
    std::string antiUserId; // the player's id at the service that checks real names
    int consumeMoney = 0;   // that the player has spent so far, in US cents
    std::optional<ServerActivityData> activitys;
    bool limitGiftDot = false;       // a free gift bag waits
    bool subscriptionSwitch = false; // whether there are subscriptions
    std::optional<InviteData> inviteData;
    bool antiAddictionSwitch = false;           // whether the playing time of minors is limited
    bool isAmerica = false;                     // the player's videos are also reported as watched there
    std::optional<std::vector<int>> unlockInfo; // Features that are open; absent: as the device remembers
    std::int64_t bigWinTotalReward = 0;         // coins won in bets
    bool isUnlockSystemWork = false;            // false: all features are open
    int tag = 0;                                // an ETagType: Newtag plays in the league
    std::vector<EloScene> eloSceneList;
    int eloSeason = 0, userEloLevel = 0; // the season, and the player's league in it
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
