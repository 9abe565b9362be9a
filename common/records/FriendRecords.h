// Requests to find players and to make friends, and the replies. Challenges are in ChallengeRecords.h:
// servers refuse the operations for them here.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class FriendOperation {
    AddFriend,
    AcceptFriendRequest,
    RefuseFriendRequest,
    Delete,
    Challenge,
    ChallengeAccept,
    ChallengeRefuse,
    ChallengeAgain,
    WaitChallengeResponse,
    CancelChallenge,
    DeepLinkAddFriend
};

using FriendListRequest = PlayerRequest;
struct FriendListResponse {
    int maxFriendNum = 0;
    // Friends, and who asks to become one. Absent when nothing has changed since the game asked last.
    std::optional<std::vector<PlayerInfo>> friendList, requestFriendList;
    std::optional<std::vector<std::string>> asked; // whom the player has asked, and can't ask again yet
    int friendState = 0; // another number each time that others have changed any of this
    FIELDS(maxFriendNum, friendList, requestFriendList, asked, friendState)
};

struct FriendOperationRequest {
    RequestPlayer requestPlayer;
    std::string friendUserId;
    FriendOperation operation{};
    std::string matchUuid; // for challenges, and so unused
    FIELDS(requestPlayer, friendUserId, operation, matchUuid)
};

struct FriendOperationResponse {
    std::optional<PlayerInfo> playerInfo; // the other player
    // For challenges, and so unused
    std::string matchUuid;
    int matchConfigId = 0;
    std::vector<EquipItem> ballItem;
    std::optional<EquipItem> pinItem;
    int pinShape = 0;
    FIELDS(playerInfo, matchUuid, matchConfigId, ballItem, pinItem, pinShape)
};

struct SearchPlayerRequest {
    RequestPlayer requestPlayer;
    std::string searchName;
    FIELDS(requestPlayer, searchName)
};

struct SearchPlayerResponse {
    std::vector<PlayerInfo> searchPlayerList;
    FIELDS(searchPlayerList)
};

}
