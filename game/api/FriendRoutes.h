// Friends, and players who challenge each other.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {

enum class ChallengeOperation;
enum class ChallengeType;
enum class FriendOperation;
struct PlayerInfo;

namespace NetworkManager {

IRequest* FriendListRequest(Callback<> callback); // null while friends are locked
IRequest* SearchPlayer(const std::string& name, Callback<std::vector<PlayerInfo>> callback);
IRequest* FriendOperation(game::FriendOperation operation, const std::string& userId, Callback<> callback);
IRequest* ChallengeOperation(game::ChallengeOperation operation, const std::string& opponentId,
                             ChallengeType type, Callback<> callback); // ChallengeWaiting polls
// For a player who is busy, and may be asked again.
IRequest* RefuseForNow(const std::string& challengerId, ChallengeType type, Callback<> callback);
IRequest* Heartbeat(Callback<> callback); // polls; brings challenges, and tells of a sign-in elsewhere
void AskWhetherSignedIn();                // the same of sign-ins, once: polls rest during a match

}

}
