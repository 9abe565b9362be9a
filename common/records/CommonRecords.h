// The records that many requests and replies share. FIELDS names the fields of a record as they are sent, so
// they keep their names, also misspelt ones. An optional field may be missing in what others send. Of texts
// from a server, games keep one line, and less of names: see HoldToBounds in common/wire/NetMsgHelper.cpp.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

struct ClubInfo {
    int clubId = 0;
    int clubIcon = 0;
    std::string clubName, clubIntroduce, clubAnnouncement;
    int membersCount = 0, maxMembers = 0;
    bool conditionNone = false;   // anybody may join
    bool conditionVerify = false; // the club has to agree to each new member
    int conditionEloScore = 0;    // the lowest rating of new members
    int buffLevel = 0;            // how much members' balls are better, by ClubBuffData
    int clubIntegral = 0;         // points of this season
    FIELDS(clubId, clubIcon, clubName, clubIntroduce, clubAnnouncement, membersCount, maxMembers,
           conditionNone, conditionVerify, conditionEloScore, buffLevel, clubIntegral)
};

// Who asks, and with which game: the head of nearly every request.
struct RequestPlayer {
    std::string userId, deviceId, platform, countryCode;
    std::string configVersion; // of the design tables that the game has
    int characterId = 0;
    std::string version, channel;                          // of the game
    std::string adjust_adid, adjust_idfa, adjust_gps_adid; // ids of advertising services
    FIELDS(userId, deviceId, platform, countryCode, configVersion, characterId, version, channel, adjust_adid,
           adjust_idfa, adjust_gps_adid)
};

// For routes that need to know nothing else.
struct PlayerRequest {
    RequestPlayer requestPlayer;
    FIELDS(requestPlayer)
};

// A player as others see them.
struct PlayerInfo {
    std::string name, userId, facebookId, facebookName;
    int nationId = 0; // a NationConfigData id
    int eloScore = 0; // the rating
    int avatarId = 0; // negative: the Facebook picture
    std::string avatarUrl;
    std::optional<ClubInfo> clubInfo;

    const std::string& GetDisplayName() const {
        return facebookId.empty() || facebookName.empty() ? name : facebookName;
    }

    FIELDS(name, userId, facebookId, facebookName, nationId, eloScore, avatarId, avatarUrl, clubInfo)
};

// A ball or set of pins that a player owns.
struct EquipItem {
    std::string uuid; // tells it apart from others of the same id
    int id = 0;       // of its EquipmentData
    int level = 0;
    int exp = 0;                     // experience since the last level
    std::int64_t remainDuration = 0; // seconds that pins can still be used; negative: for good
    bool locked = false;             // the player doesn't want to use it up
    int quality = 0;                 // an EquipQuality
    int volume = 0, weight = 0, speed = 0, aim = 0, trail = 0;
    // Attributes are in points, of which the next level or class adds so many to this one.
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

// Shards of a ball, which make a whole one once there are enough.
struct FragmentSingleItem {
    std::string uuid;
    int id = 0;  // of their FragmentData
    int exp = 0; // how many
    FIELDS(uuid, id, exp)
};

// What balls need to get into a better class.
struct MaterialItem {
    int id = 0; // of its UpgradeMaterialData
    int num = 0;
    FIELDS(id, num)
};

// What a player has just got.
struct RewardItem {
    ERewardItemType type{};
    int itemId = 0; // its row in the table of this type; none for coins and cash
    int num = 0;
    bool isChange = false; // for a ball that was owned before: `num` is its new experience, not more of it
    std::optional<EquipItem> equipItem;
    std::optional<FragmentSingleItem> fragmentItem;
    FIELDS(type, itemId, num, isChange, equipItem, fragmentItem)
};

// An opened chest.
struct BoxItem {
    int id = 0; // of its BoxData
    std::vector<RewardItem> items;
    FIELDS(id, items)
};

// Something that a player can get.
struct Item {
    int id = 0; // its row in the table of this type
    EItemType type{};
    int num = 0;
    FIELDS(id, type, num)
};

struct Cost {
    CostType type{};
    std::int64_t num = 0;
    int id = 0; // of a product, for real money
    FIELDS(type, num, id)
};

struct EmptyRequest {
    void VisitFields(engine::FieldVisitor&) {}
};
using EmptyResponse = EmptyRequest;

}
