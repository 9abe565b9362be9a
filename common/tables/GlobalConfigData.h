// The design table of all numbers that concern the whole game. It has one row.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

// Costs are in cash.
struct GlobalConfigData {
    int id = 0;
    int changeNationCost = 0;
    int matchRound = 0, tournamentRound = 0; // rounds of a match
    int resetAttrCost = 0;                   // for bonus points in another attribute
    // The balls and pins that new players get: EquipmentData ids
    std::vector<int> initBallId, initPinId;
    int superWheelCost = 0; // for a spin
    // Lanes, as SceneConfigData ids: those of the fun modes here, that of the tutorial below
    int drunkSceneId = 0, dominoSceneId = 0, strikeSceneId = 0;
    std::string guideBox, guideCard; // nothing reads these
    int tutorialSceneId = 0;
    // Ends of the scales on which players see attributes, in points
    int minWeight = 0, minSpeed = 0, minSize = 0, minTrail = 0;
    int maxWeight = 0, maxSpeed = 0, maxSize = 0, maxAim = 0, maxTrail = 0;
    int initCoins = 0, initCash = 0;
    int guideBall = 0;         // the ball that the guide gives: an EquipmentData id
    int questCashReward = 0;   // for each question answered
    int videoTaskTimes = 0;    // videos for the chest of the day
    int spinVideoTimes = 0;    // spins of the wheel a day that videos bring
    int videoTaskBoxId = 0;    // that chest: a BoxData id
    int bindFbBoxId = 0;       // the chest for binding an account: a BoxData id
    int spinVideoCoolDown = 0; // seconds between two such spins
    int skyfallCashCost = 0;   // for the chest from the sky, without a video
    // Nothing reads these three.
    std::vector<int> adsorbValue;
    int blueCard = 0, yellowCard = 0;
    std::vector<ESystemItemType> ballControl; // what each ESystemType gives: balls or shards
    int tokenAdditionalReward = 0; // the chest after the last level of the season pass: a BoxData id
    // Nothing reads these two.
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
