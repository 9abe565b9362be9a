#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

// Constants of the whole game; row 0 counts. Costs are in cash.
struct GlobalConfigData {
    int id = 0;
    int changeNationCost = 0;
    int matchRound = 0, tournamentRound = 0;
    int resetAttrCost = 0;
    std::vector<int> initBallId, initPinId;
    int superWheelCost = 0;
    int drunkSceneId = 0, dominoSceneId = 0, strikeSceneId = 0;
    std::string guideBox, guideCard;
    int tutorialSceneId = 0;
    // Ends of the attribute scales
    int minWeight = 0, minSpeed = 0, minSize = 0, minTrail = 0;
    int maxWeight = 0, maxSpeed = 0, maxSize = 0, maxAim = 0, maxTrail = 0;
    int initCoins = 0, initCash = 0;
    int guideBall = 0;
    int questCashReward = 0;
    int videoTaskTimes = 0, spinVideoTimes = 0;
    int videoTaskBoxId = 0, bindFbBoxId = 0;
    int spinVideoCoolDown = 0;
    int skyfallCashCost = 0;
    std::vector<int> adsorbValue;
    int blueCard = 0, yellowCard = 0;
    std::vector<ESystemItemType> ballControl; // by ESystemType
    int tokenAdditionalReward = 0;            // a BoxData id
    std::vector<int> activePoint;
    int activityCycle = 0;

    FIELDS(id, changeNationCost, matchRound, tournamentRound, resetAttrCost, initBallId, initPinId,
           superWheelCost, drunkSceneId, dominoSceneId, strikeSceneId, guideBox, guideCard, tutorialSceneId,
           minWeight, minSpeed, minSize, minTrail, maxWeight, maxSpeed, maxSize, maxAim, maxTrail, initCoins,
           initCash, guideBall, questCashReward, videoTaskTimes, spinVideoTimes, videoTaskBoxId, bindFbBoxId,
           spinVideoCoolDown, skyfallCashCost, adsorbValue, blueCard, yellowCard, ballControl,
           tokenAdditionalReward, activePoint, activityCycle)
};

}
