// Requests to choose, better, lock and buy balls and pins, and to make balls of shards (here "fragments"). In
// replies, `coin` and `cash` are what the player has afterwards.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Brings a ball to its next level.
struct EquipLevelupRequest {
    RequestPlayer requestPlayer;
    std::string equipUuid;
    std::vector<std::string> materialEquipList; // other balls, used up as experience
    FIELDS(requestPlayer, equipUuid, materialEquipList)
};

struct EquipLevelupResponse {
    std::optional<EquipItem> levelUpItem;
    std::int64_t coin = 0, cash = 0;
    std::vector<std::string> usedEquipList; // the player doesn't have them any more
    std::vector<EquipItem> leftEquipList;   // experience balls of which some weren't needed
    FIELDS(levelUpItem, coin, cash, usedEquipList, leftEquipList)
};

// For requests that only name a ball or pins, and for replies with how these are afterwards.
struct EquipUuidRequest {
    RequestPlayer requestPlayer;
    std::string equipUuid;
    FIELDS(requestPlayer, equipUuid)
};
struct EquipPaidResponse {
    std::optional<EquipItem> equipItem;
    std::int64_t coin = 0, cash = 0;
    FIELDS(equipItem, coin, cash)
};

// Draws another attribute for the bonus points of the next level.
using ResetEquipAttrRequest = EquipUuidRequest;
using ResetEquipAttrResponse = EquipPaidResponse;

// Brings a ball at its highest level to the next class.
using EquipUpgradeRquest = EquipUuidRequest;
struct EquipUpgradeResponse {
    std::optional<EquipItem> afterUpgrade;
    std::int64_t coin = 0, cash = 0;
    std::vector<MaterialItem> materialList; // what is left
    FIELDS(afterUpgrade, coin, cash, materialList)
};

// Chooses the pins to play with.
using EquipItemRequest = EquipUuidRequest;
struct EquipItemResponse { // all that the player plays with
    std::vector<std::string> equipBallUuid;
    std::string equipPinUuid;
    FIELDS(equipBallUuid, equipPinUuid)
};

// Chooses the balls to play with, in their order.
struct EquipBallRequest {
    RequestPlayer requestPlayer;
    std::vector<std::string> equipUuid;
    FIELDS(requestPlayer, equipUuid)
};

struct LockEquipRequest {
    RequestPlayer requestPlayer;
    std::string equipUuid;
    bool lockEquip = false; // false: unlocks it
    FIELDS(requestPlayer, equipUuid, lockEquip)
};

struct LockEquipResponse {
    std::string equipUuid;
    bool locked = false;
    FIELDS(equipUuid, locked)
};

// Buys pins for some time.
struct BuyPinDurationRequest {
    RequestPlayer requestPlayer;
    int pinId = 0;            // their EquipmentData
    int buyDurationIndex = 0; // which of the offers there
    FIELDS(requestPlayer, pinId, buyDurationIndex)
};

using BuyPinDurationResponse = EquipPaidResponse;

// Makes balls of shards.
struct FragmentCompoundRquest {
    RequestPlayer requestPlayer;
    std::string fragmentUuid;
    FIELDS(requestPlayer, fragmentUuid)
};

struct FragmentCompoundResponse {
    std::vector<RewardItem> balls;
    std::optional<FragmentSingleItem> fragment; // the shards that are left
    FIELDS(balls, fragment)
};

}
