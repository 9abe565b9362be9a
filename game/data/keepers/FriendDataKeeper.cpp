#include "game/data/keepers/FriendDataKeeper.h"

#include "game/api/FriendRoutes.h"
#include "game/core/state/GameState.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/IRequest.h"

namespace game {

namespace {

void Remove(std::vector<PlayerInfo>& players, const std::string& userId) {
    std::erase_if(players, [&](const PlayerInfo& player) { return player.userId == userId; });
}

using Challengers = std::vector<FriendDataKeeper::Challenger>;

void Remove(Challengers& challengers, const std::string& userId) {
    std::erase_if(challengers, [&](auto& challenger) { return challenger.player.userId == userId; });
}

void RefuseAll(const Challengers& challengers, ChallengeType type) {
    for (const auto& challenger : challengers)
        NetworkManager::RefuseForNow(challenger.player.userId, type, {});
}

// The server has told of these. They take the place of those that still wait.
void Receive(const std::vector<ChallengerInfo>& challengers, Challengers& waiting, ChallengeType type) {
    Challengers received;
    for (const ChallengerInfo& challenger : challengers)
        received.push_back({challenger, Countdown(challenger.timeLeft)});
    const bool isInLobby = IsGameState(EGameState::Running);
    if (isInLobby)
        waiting = std::move(received);
    else
        RefuseAll(received, type);
}

}

void FriendDataKeeper::Dispose() {
    if (heartbeat) heartbeat->Abort();
}

void FriendDataKeeper::OnLoginSuccess() {
    checkChallenge = true;
    NetworkManager::FriendListRequest({});
    AskForChallenges();
}

// ---- friends

void FriendDataKeeper::SetFriendList(std::vector<PlayerInfo> friends, std::vector<PlayerInfo> requests,
                                     int maxNum) {
    friendList = std::move(friends);
    for (const PlayerInfo& each : friendList) asked.erase(each.userId); // they have said yes
    KeepOrder(requests, requestPlayerList, &PlayerInfo::userId);
    requestPlayerList = std::move(requests);
    maxFriendNum = maxNum;
    areKnown = true;
    Player().CheckAddLinkFriend();
    SignalMgr::Raise<EGameEvent::OnGetFriendList>(); // last, since a listener may restart the game
}

void FriendDataKeeper::AddFriend(const PlayerInfo& player) {
    if (!IsFriend(player.userId)) friendList.push_back(player);
    asked.erase(player.userId);
    RemoveRequestPlayer(player.userId);
}

void FriendDataKeeper::RemoveFriend(const std::string& userId) { Remove(friendList, userId); }
void FriendDataKeeper::RemoveRequestPlayer(const std::string& userId) { Remove(requestPlayerList, userId); }

// ---- challenges

Challengers& FriendDataKeeper::WaitingOf(ChallengeType type) {
    return type == ChallengeType::Club ? challengeClubMemberList : challengeFriendList;
}

void FriendDataKeeper::ForgetChallenges() {
    challengeFriendList.clear();
    challengeClubMemberList.clear();
}

void FriendDataKeeper::AskForChallenges() {
    if (heartbeat) heartbeat->Abort();
    heartbeat = engine::Handle<IRequest>(NetworkManager::Heartbeat({}));
}

void FriendDataKeeper::FriendChallengePlayer(const std::vector<ChallengerInfo>& challengers) {
    Receive(challengers, challengeFriendList, ChallengeType::Friend);
}
void FriendDataKeeper::ClubMemberChallengePlayer(const std::vector<ChallengerInfo>& challengers) {
    Receive(challengers, challengeClubMemberList, ChallengeType::Club);
}

void FriendDataKeeper::RefuseFriendChallenge(const PlayerInfo& player, ChallengeType type) {
    Remove(WaitingOf(type), player.userId);
}

void FriendDataKeeper::SetChallengeInfo(const ChallengeResponse& match, ChallengeType type) {
    if (match.matchUuid.empty() || !match.playerInfo) return;
    challengeMatchUuid = match.matchUuid;
    challengeConfigId = match.matchConfigId;
    challengePinShape = match.pinShape;
    challengeFriendInfo = match.playerInfo;

    Challengers& waiting = WaitingOf(type);
    Remove(waiting, match.playerInfo->userId);
    const Challengers others = std::exchange(waiting, {});
    RefuseAll(others, type);

    // An opponent without equipment plays with the player's own.
    const EquipDataKeeper& own = Equipment();
    friendBallList = match.ballItem;
    friendPin = match.pinItem;
    if (friendBallList.empty()) {
        GameLog::LogError("Can not get friend ball item");
        friendBallList = own.useEquipBallList;
    }
    if (!friendPin) {
        GameLog::LogError("Cannot get friend pin item");
        if (const EquipItem* pin = own.currentPin()) friendPin = *pin;
    }
}

}
