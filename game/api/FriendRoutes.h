// Routes about friends, and about players who challenge each other. FriendDataKeeper keeps what they tell.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {
enum class ChallengeOperation;
enum class ChallengeType;
enum class FriendOperation;
struct PlayerInfo;
}

namespace game::NetworkManager {

IRequest* FriendListRequest(Callback<> callback); // null while friends are locked; OnGetFriendList follows
IRequest* SearchPlayer(const std::string& name, Callback<std::vector<PlayerInfo>> callback);
IRequest* FriendOperation(game::FriendOperation operation, const std::string& userId, Callback<> callback);
// Challenges a player, or answers a challenge. ChallengeWaiting polls for the other one's answer.
IRequest* ChallengeOperation(game::ChallengeOperation operation, const std::string& opponentId,
                             ChallengeType type, Callback<> callback);
// Refuses while the player is busy. Unlike with a real no, the challenger may ask again at once.
IRequest* RefuseForNow(const std::string& challengerId, ChallengeType type, Callback<> callback);
// Polls for challenges, new friends, a new day or season, and a sign-in to this account elsewhere.
IRequest* Heartbeat(Callback<> callback);
void AskWhetherSignedIn(); // once, about such a sign-in; for matches, during which polls rest

}
