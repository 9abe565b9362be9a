// Requests about clubs, their members and their chests, and the replies. Each request that changes a club is
// answered with the club as it is then.
#pragma once
#include "common/records/RewardRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class EJoinCondition { None, Rank, Verify }; // unused: ClubInfo has fields for it
enum class EClubPosition { None, Manager, Preside };
enum class QuitClubType { Active, UnActive }; // unused
enum class EClubEditType { Name, Other };     // a new name costs something

enum class EClubOperationType {
    AllowApply,
    DenyApply,
    AppointManager,
    RemoveManager,
    TransferPreside,
    DismissMember
};

struct ClubMember {
    std::string userId, name, facebookId;
    int avatarId = 0;
    std::string avatarUrl;
    int nationId = 0, eloScore = 0, eloLevel = 0;
    EClubPosition position{};
    int integral = 0;    // points that the member has brought the club in this season
    int outLineTime = 0; // seconds since the member was here; 0: online
    FIELDS(userId, name, facebookId, avatarId, avatarUrl, nationId, eloScore, eloLevel, position, integral,
           outLineTime)
};

// Somebody who asks to join.
struct ClubApply {
    std::string userId, name, vertifyMessage;
    int eloScore = 0;
    FIELDS(userId, name, vertifyMessage, eloScore)
};

// A club as those see it who aren't in it.
struct OtherClubDetail : ClubInfo {
    std::string clubPreside; // the president's name
    int presideCountry = 0;
    DERIVED_FIELDS(ClubInfo, clubPreside, presideCountry)
};

// The player's own club.
struct ClubDetail : ClubInfo {
    int rankLevel = 0;      // its place among all clubs
    int coolDown = 0;       // seconds until the next free chest
    int freeBoxCount = 0;   // chests that the player can open: the free one of the day,
    int inviteBoxCount = 0; // those that members have shared,
    int payBoxCount = 0;    // and the gold one that is for sale
    std::vector<ClubMember> membersList;
    std::vector<ClubApply> applyList;
    int awardStatus = 0; // 1: the reward for the last season can be taken
    DERIVED_FIELDS(ClubInfo, rankLevel, coolDown, freeBoxCount, inviteBoxCount, payBoxCount, membersList,
                   applyList, awardStatus)
};

using RecommendClubRequest = PlayerRequest;
struct RecommendClubResponse {
    int rejoinCD = 0;       // seconds before the player may join a club again
    int createClubCost = 0; // cash
    std::vector<OtherClubDetail> clubList;
    FIELDS(rejoinCD, createClubCost, clubList)
};

struct SearchClubRequest {
    RequestPlayer requestPlayer;
    std::string clubName;
    FIELDS(requestPlayer, clubName)
};

struct SearchClubResponse {
    std::vector<OtherClubDetail> clubList;
    FIELDS(clubList)
};

struct CreateClubRequest {
    RequestPlayer requestPlayer;
    std::optional<ClubInfo> clubInfo;
    FIELDS(requestPlayer, clubInfo)
};

struct PaidClubResponse {
    int currentCash = 0; // that the player has left
    std::optional<ClubDetail> clubDetail;
    FIELDS(currentCash, clubDetail)
};
using CreateClubResponse = PaidClubResponse;

struct EditClubRequest {
    RequestPlayer requestPlayer;
    std::optional<ClubInfo> clubInfo;
    EClubEditType type{};
    std::optional<ClubInfo> seen; // as the player knew the club: only what differs from `clubInfo` is changed
    FIELDS(requestPlayer, clubInfo, type, seen)
};

using EditClubResponse = PaidClubResponse;

using ClubDashboardRequest = PlayerRequest;
struct ClubDashboardResponse {
    std::optional<ClubDetail> clubDetail;
    FIELDS(clubDetail)
};

struct JoinApplyRequest {
    RequestPlayer requestPlayer;
    int clubId = 0;
    std::string applyMsg;
    FIELDS(requestPlayer, clubId, applyMsg)
};

using JoinApplyResponse = ClubDashboardResponse;

struct ClubOperationRequest {
    RequestPlayer requestPlayer;
    std::string memberId; // whom it is about, also somebody who asks to join
    EClubOperationType operation{};
    FIELDS(requestPlayer, memberId, operation)
};

using ClubOperationResponse = ClubDashboardResponse;

using QuitClubRequest = PlayerRequest;
struct QuitClubResponse {
    int rejoinCD = 0;
    std::vector<OtherClubDetail> clubList;
    FIELDS(rejoinCD, clubList)
};

struct OpenClubFreeBoxRequest {
    RequestPlayer requestPlayer;
    bool isFree = false; // false: one that a member has shared
    FIELDS(requestPlayer, isFree)
};

struct OpenClubFreeBoxResponse {
    std::vector<BoxItem> chestRewardItems;
    int freeBoxCount = 0, inviteBoxCount = 0;
    int coolDown = 0;
    FIELDS(chestRewardItems, freeBoxCount, inviteBoxCount, coolDown)
};

using ClubRankAwardRequest = PlayerRequest;
struct ClubRankAwardResponse {
    std::vector<RewardItem> items;
    int status = 0; // as `awardStatus` above
    FIELDS(items, status)
};

}
