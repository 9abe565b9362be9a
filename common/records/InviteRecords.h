// Invitations, and gifts between friends.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

enum class EFrendAwardType { Present, Receive, All };
enum class EInviteType { Facebook, InviteCode, Refresh };

struct FriendAwardInfo {
    int state = 0;
    std::string userId;
    FIELDS(state, userId)
};

struct InviteData {
    bool inviteCodeSwith = false;
    std::string inviteCode;
    bool usedInviteCode = false;
    int cash = 0, num = 0;
    std::vector<std::string> inviteUsers;
    std::vector<FriendAwardInfo> receiveUsers;
    FIELDS(inviteCodeSwith, inviteCode, usedInviteCode, cash, num, inviteUsers, receiveUsers)
};

struct SendInviteInfoRequest {
    RequestPlayer requestPlayer;
    EFrendAwardType type{};
    std::string userId;
    FIELDS(requestPlayer, type, userId)
};

struct SendInviteInfoResponse {
    std::vector<std::string> inviteUsers;
    std::vector<FriendAwardInfo> receiveUsers;
    std::vector<RewardItem> items;
    FIELDS(inviteUsers, receiveUsers, items)
};

struct InviteFriendRequest {
    RequestPlayer requestPlayer;
    EInviteType type{};
    std::vector<std::string> inviteId;
    FIELDS(requestPlayer, type, inviteId)
};

struct InviteFriendResponse {
    int num = 0;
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
    int num = 0;
    FIELDS(items, num)
};

}
