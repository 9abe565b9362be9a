// Routes about invitations to the game, and gifts between friends. InviteManager keeps both.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {
enum class EFrendAwardType;
enum class EInviteType;
struct RewardItem;
}

namespace game::NetworkManager {

// `ids` are friends at Facebook who were invited, or the invitation code that the player has entered.
IRequest* InviteFriendRequest(EInviteType type, const std::vector<std::string>& ids, Callback<> callback);
IRequest* InviteRefreshRequest(Callback<> callback);
IRequest* GetInviteAwardRequest(Callback<std::vector<RewardItem>> callback); // for guests who have come
// Gives a friend a gift, or collects theirs.
IRequest* SendInviteInfoRequest(EFrendAwardType type, const std::string& userId,
                                Callback<std::vector<RewardItem>> callback);

}
