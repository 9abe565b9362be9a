// The player's friends, and challenges to a match between players who know each other. The server tells of
// both when the game asks, and by the heartbeat, a request that is sent again and again.
#pragma once
#include "common/Find.h"
#include "common/records/ChallengeRecords.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Countdown.h"

#include <set>

namespace game {

class IRequest;

class FriendDataKeeper : public engine::Entity {
public:
    void Dispose(); // called by Module at the end: the heartbeat would go on

    // ---- friends
    std::vector<PlayerInfo> friendList;
    std::vector<PlayerInfo> requestPlayerList; // players who have asked to become friends
    int maxFriendNum = 0;
    bool areKnown = false;    // the server has told of friends, even if there are none
    Countdown friendListKept; // until the lists should be asked for again
    bool shouldRefreshFriendList() const { return friendListKept.IsOver(); }
    void SetFriendList(std::vector<PlayerInfo> friends, std::vector<PlayerInfo> requests, int maxNum);
    // Null when there is none.
    const PlayerInfo* GetFriend(const std::string& userId) const {
        return FindBy(friendList, userId, &PlayerInfo::userId);
    }
    const PlayerInfo* GetRequestPlayer(const std::string& userId) const {
        return FindBy(requestPlayerList, userId, &PlayerInfo::userId);
    }
    bool IsFriend(const std::string& userId) const { return GetFriend(userId); }
    bool IsRequestPlayer(const std::string& userId) const { return GetRequestPlayer(userId); }
    std::set<std::string> asked; // whom the player has asked to become friends, and who hasn't answered yet
    bool CanAsk(const std::string& userId) const { // whether the player can ask this one, or say yes
        return !IsFriend(userId) && (!asked.contains(userId) || IsRequestPlayer(userId));
    }
    int changes = 0; // by the player's requests, so far. Lists asked for before the last one are too old.
    int state = 0;   // the server's number for these lists: another one tells that they have changed
    void AddFriend(const PlayerInfo& player);
    void RemoveFriend(const std::string& userId);
    void RemoveRequestPlayer(const std::string& userId);

    // ---- challenges from others that wait to be shown. While a match is played, they are refused at once.
    struct Challenger {
        PlayerInfo player;
        Countdown left; // the time to answer
    };
    std::vector<Challenger> challengeFriendList, challengeClubMemberList;
    bool checkChallenge = false; // whether challenges may be shown: the player is signed in
    void FriendChallengePlayer(const std::vector<ChallengerInfo>& challengers);
    void ClubMemberChallengePlayer(const std::vector<ChallengerInfo>& challengers);
    // Only forgets it: who calls this has told the server.
    void RefuseFriendChallenge(const PlayerInfo& player, ChallengeType type);
    void ForgetChallenges();
    void AskForChallenges(); // begins the heartbeat anew, so that the server tells at once which there are

    // ---- the challenge that is sent or accepted
    ChallengeType challengeType{};
    std::optional<PlayerInfo> challengeFriendInfo; // the opponent
    Countdown answerLeft;                          // until a challenge that was sent has no answer
    Countdown refusedFor;                          // until the one who has said no can be asked again
    void SetChallengeFriend(const PlayerInfo& player) { challengeFriendInfo = player; }
    void SetChallengeType(ChallengeType type) { challengeType = type; }

    // ---- the match that an accepted challenge leads to
    std::string challengeMatchUuid;
    int challengeConfigId = 0, challengePinShape = 0;
    std::vector<EquipItem> friendBallList;
    std::optional<EquipItem> friendPin;
    // Takes the match from the reply, and refuses the other challenges of its type. Ignores a reply without
    // match or opponent.
    void SetChallengeInfo(const ChallengeResponse& match, ChallengeType type);

private:
    void OnLoginSuccess();
    std::vector<Challenger>& WaitingOf(ChallengeType type);

    engine::Handle<IRequest> heartbeat;
    engine::Connection loginSuccess =
        SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &FriendDataKeeper::OnLoginSuccess);
};

inline FriendDataKeeper& Friends() { return *Module<FriendDataKeeper>::Instance(); }

}
