// Requests about people whom a player has invited to the game, and about gifts that friends send each other
// every day, and the replies.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class EFrendAwardType { Present, Receive, All };     // All: gives to all friends, and takes all gifts
enum class EInviteType { Facebook, InviteCode, Refresh }; // Refresh: unused

struct FriendAwardInfo {
    int state = 0;      // 1: the gift waits; 2: the player has taken it
    std::string userId; // who has sent it
    FIELDS(state, userId)
};

struct InviteData {
    bool inviteCodeSwith = false;         // there are such codes
    std::string inviteCode;               // the player's own, for others to enter
    bool usedInviteCode = false;          // the player has entered somebody's
    int cash = 0;                         // the reward for each guest who goes on playing
    int num = 0;                          // guests whose reward can be taken
    std::vector<std::string> inviteUsers; // whom the player has sent a gift today
    std::vector<FriendAwardInfo> receiveUsers;
    FIELDS(inviteCodeSwith, inviteCode, usedInviteCode, cash, num, inviteUsers, receiveUsers)
};

// Sends or takes gifts, in spite of its name.
struct SendInviteInfoRequest {
    RequestPlayer requestPlayer;
    EFrendAwardType type{};
    std::string userId; // the friend, unless it is about all
    FIELDS(requestPlayer, type, userId)
};

struct SendInviteInfoResponse {
    std::vector<std::string> inviteUsers; // as in InviteData
    std::vector<FriendAwardInfo> receiveUsers;
    std::vector<RewardItem> items;
    FIELDS(inviteUsers, receiveUsers, items)
};

struct InviteFriendRequest {
    RequestPlayer requestPlayer;
    EInviteType type{};
    std::vector<std::string> inviteId; // by type: people at Facebook, or the code that the player enters
    FIELDS(requestPlayer, type, inviteId)
};

struct InviteFriendResponse {
    int num = 0; // as in InviteData
    FIELDS(num)
};

using InviteRefreshRequest = PlayerRequest;
struct InviteRefreshResponse {
    std::optional<InviteData> data;
    FIELDS(data)
};

using GetInviteAwardRequest = PlayerRequest;
struct GetInviteAwardResponse {
    std::vector<RewardItem> items;
    int num = 0; // as in InviteData
    FIELDS(items, num)
};

}
