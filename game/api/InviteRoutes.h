// Invitations, and gifts between friends.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {

enum class EFrendAwardType;
enum class EInviteType;
struct RewardItem;

namespace NetworkManager {

IRequest* InviteFriendRequest(EInviteType type, const std::vector<std::string>& ids, Callback<> callback);
IRequest* InviteRefreshRequest(Callback<> callback);
IRequest* GetInviteAwardRequest(Callback<std::vector<RewardItem>> callback);
IRequest* SendInviteInfoRequest(EFrendAwardType type, const std::string& userId,
                                Callback<std::vector<RewardItem>> callback);

}

}
