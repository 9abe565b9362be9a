// The player's friends, and who challenges whom. It keeps the heartbeat going, by which the server tells.
#pragma once
#include "common/records/ChallengeRecords.h"
#include "engine/base/Event.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

#include <set>

namespace game {

class IRequest;

class FriendDataKeeper : public engine::Entity {
public:
    FriendDataKeeper();
    void Dispose();

    // ---- friends
    std::vector<PlayerInfo> friendList, requestPlayerList; // the others ask to become friends
    int maxFriendNum = 0;
    bool areKnown = false;    // the server has told of them, even if there are none
    Countdown friendListKept; // until it should be asked for again
    bool shouldRefreshFriendList() const { return friendListKept.IsOver(); }
    void SetFriendList(std::vector<PlayerInfo> friends, std::vector<PlayerInfo> requests, int maxNum);
    const PlayerInfo* GetFriend(const std::string& userId) const; // null when there is none
    const PlayerInfo* GetRequestPlayer(const std::string& userId) const;
    bool IsFriend(const std::string& userId) const { return GetFriend(userId); }
    bool IsRequestPlayer(const std::string& userId) const { return GetRequestPlayer(userId); }
    std::set<std::string> asked;                   // by the player, without an answer
    bool CanAsk(const std::string& userId) const { // or accept
        return !IsFriend(userId) && (!asked.contains(userId) || IsRequestPlayer(userId));
    }
    int changes = 0; // that the player has made: lists which were asked for before them are too old
    int state = 0;   // of the lists, by the server's count
    void AddFriend(const PlayerInfo& player);
    void RemoveFriend(const std::string& userId);
    void RemoveRequestPlayer(const std::string& userId);

    // ---- challenges from others, waiting to be shown. Outside the lobby they are refused at once.
    struct Challenger {
        PlayerInfo player;
        Countdown left; // to answer
    };
    std::vector<Challenger> challengeFriendList, challengeClubMemberList;
    static inline bool checkChallenge = false; // they may be shown: the player is signed in
    void FriendChallengePlayer(const std::vector<ChallengerInfo>& challengers);
    void ClubMemberChallengePlayer(const std::vector<ChallengerInfo>& challengers);
    void RefuseFriendChallenge(const PlayerInfo& player); // of the kind that is shown
    void ForgetChallenges();                              // those that still wait may be withdrawn by now:
    void AskForChallenges();                              // then the server tells at once

    // ---- the challenge that is shown, sent or accepted
    ChallengeType challengeType{};
    std::optional<PlayerInfo> challengeFriendInfo; // the opponent
    Countdown answerLeft;                          // to a challenge that was sent
    Countdown refusedFor;                          // after a no, the same player can't be asked again
    void SetChallengeFriend(const PlayerInfo& player) { challengeFriendInfo = player; }
    void SetChallengeType(ChallengeType type) { challengeType = type; }

    // Accepted: all others are refused. Without a match or an opponent nothing happens.
    std::string challengeMatchUuid;
    int challengeConfigId = 0, challengePinShape = 0;
    std::vector<EquipItem> friendBallList;
    std::optional<EquipItem> friendPin;
    void SetChallengeInfo(const ChallengeResponse& match, ChallengeType type);

private:
    void OnLoginSuccess();

    engine::Handle<IRequest> heartbeat;
    engine::Connection loginSuccess;
};

inline FriendDataKeeper& Friends() { return *Module<FriendDataKeeper>::Instance(); }

}
