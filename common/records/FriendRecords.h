// Friends and searching for players.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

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
    std::optional<std::vector<PlayerInfo>> friendList, requestFriendList; // absent: as before
    std::optional<std::vector<std::string>> asked; // whom the player can't ask again yet
    int friendState = 0;                           // see HeartbeatResponse
    FIELDS(maxFriendNum, friendList, requestFriendList, asked, friendState)
};

struct FriendOperationRequest {
    RequestPlayer requestPlayer;
    std::string friendUserId;
    FriendOperation operation{};
    std::string matchUuid;
    FIELDS(requestPlayer, friendUserId, operation, matchUuid)
};

struct FriendOperationResponse {
    std::optional<PlayerInfo> playerInfo;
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
