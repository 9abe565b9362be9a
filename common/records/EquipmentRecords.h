// Balls, pins and fragments: choosing and bettering them.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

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

struct ResetEquipAttrRequest {
    RequestPlayer requestPlayer;
    std::string equipUuid;
    FIELDS(requestPlayer, equipUuid)
};

struct ResetEquipAttrResponse {
    std::optional<EquipItem> equipItem;
    std::int64_t coin = 0, cash = 0;
    FIELDS(equipItem, coin, cash)
};

struct EquipUpgradeRquest {
    RequestPlayer requestPlayer;
    std::string equipUuid;
    FIELDS(requestPlayer, equipUuid)
};

struct EquipUpgradeResponse {
    std::optional<EquipItem> afterUpgrade;
    std::int64_t coin = 0, cash = 0;
    std::vector<MaterialItem> materialList;
    FIELDS(afterUpgrade, coin, cash, materialList)
};

struct EquipItemRequest {
    RequestPlayer requestPlayer;
    std::string equipUuid;
    FIELDS(requestPlayer, equipUuid)
};

struct EquipItemResponse {
    std::vector<std::string> equipBallUuid;
    std::string equipPinUuid;
    FIELDS(equipBallUuid, equipPinUuid)
};

struct EquipBallRequest {
    RequestPlayer requestPlayer;
    std::vector<std::string> equipUuid;
    FIELDS(requestPlayer, equipUuid)
};

struct LockEquipRequest {
    RequestPlayer requestPlayer;
    std::string equipUuid;
    bool lockEquip = false;
    FIELDS(requestPlayer, equipUuid, lockEquip)
};

struct LockEquipResponse {
    std::string equipUuid;
    bool locked = false;
    FIELDS(equipUuid, locked)
};

struct BuyPinDurationRequest {
    RequestPlayer requestPlayer;
    int pinId = 0, buyDurationIndex = 0;
    FIELDS(requestPlayer, pinId, buyDurationIndex)
};

struct BuyPinDurationResponse {
    std::optional<EquipItem> equipItem;
    std::int64_t coin = 0, cash = 0;
    FIELDS(equipItem, coin, cash)
};

struct FragmentCompoundRquest {
    RequestPlayer requestPlayer;
    std::string fragmentUuid;
    FIELDS(requestPlayer, fragmentUuid)
};

struct FragmentCompoundResponse {
    std::vector<RewardItem> balls;
    std::optional<FragmentSingleItem> fragment;
    FIELDS(balls, fragment)
};

}
