// The records that many requests and replies share.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

struct ClubInfo {
    int clubId = 0;
    int clubIcon = 0;
    std::string clubName, clubIntroduce, clubAnnouncement;
    int membersCount = 0, maxMembers = 0;
    bool conditionNone = false, conditionVerify = false;
    int conditionEloScore = 0;
    int buffLevel = 0;
    int clubIntegral = 0;
    FIELDS(clubId, clubIcon, clubName, clubIntroduce, clubAnnouncement, membersCount, maxMembers,
           conditionNone, conditionVerify, conditionEloScore, buffLevel, clubIntegral)
};

// Who asks: the head of nearly every request.
struct RequestPlayer {
    std::string userId, deviceId, platform, countryCode, configVersion;
    int characterId = 0;
    std::string version, channel, adjust_adid, adjust_idfa, adjust_gps_adid;
    FIELDS(userId, deviceId, platform, countryCode, configVersion, characterId, version, channel, adjust_adid,
           adjust_idfa, adjust_gps_adid)
};

struct PlayerRequest {
    RequestPlayer requestPlayer;
    FIELDS(requestPlayer)
};

struct PlayerInfo {
    std::string name, userId, facebookId, facebookName;
    int nationId = 0;
    int eloScore = 0;
    int avatarId = 0; // negative: the Facebook picture
    std::string avatarUrl;
    std::optional<ClubInfo> clubInfo;

    const std::string& GetDisplayName() const {
        return facebookId.empty() || facebookName.empty() ? name : facebookName;
    }

    FIELDS(name, userId, facebookId, facebookName, nationId, eloScore, avatarId, avatarUrl, clubInfo)
};

// An owned ball or set of pins.
struct EquipItem {
    std::string uuid;
    int id = 0; // of its EquipmentData
    int level = 0;
    int exp = 0;
    std::int64_t remainDuration = 0; // seconds; negative: for good
    bool locked = false;
    int quality = 0; // an EquipQuality
    int volume = 0, weight = 0, speed = 0, aim = 0, trail = 0;
    EquipAttribute curAttr{};
    int curAttrValue = 0;

    // By quality, level, id and uuid.
    bool operator<(const EquipItem& other) const {
        return std::tie(quality, level, id, uuid) <
               std::tie(other.quality, other.level, other.id, other.uuid);
    }

    FIELDS(uuid, id, level, exp, remainDuration, locked, quality, volume, weight, speed, aim, trail, curAttr,
           curAttrValue)
};

struct FragmentSingleItem {
    std::string uuid;
    int id = 0;
    int exp = 0; // how many
    FIELDS(uuid, id, exp)
};

struct MaterialItem {
    int id = 0;
    int num = 0;
    FIELDS(id, num)
};

struct RewardItem {
    ERewardItemType type{};
    int itemId = 0;
    int num = 0;
    bool isChange = false; // of a ball already owned: `num` is its new experience, not more of it
    std::optional<EquipItem> equipItem;
    std::optional<FragmentSingleItem> fragmentItem;
    FIELDS(type, itemId, num, isChange, equipItem, fragmentItem)
};

struct BoxItem {
    int id = 0; // of its BoxData
    std::vector<RewardItem> items;
    FIELDS(id, items)
};

struct Item {
    int id = 0;
    EItemType type{};
    int num = 0;
    FIELDS(id, type, num)
};

struct Cost {
    CostType type{};
    std::int64_t num = 0;
    int id = 0;
    FIELDS(type, num, id)
};

struct EmptyRequest {
    void VisitFields(engine::FieldVisitor&) {}
};
using EmptyResponse = EmptyRequest;

}
