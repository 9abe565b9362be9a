// Balls, pins and fragments: choosing and bettering them.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {

struct EquipItem;
struct RewardItem;

namespace NetworkManager {

IRequest* EquipBall(const std::vector<std::string>& uuids, Callback<> callback); // all six, in their order
IRequest* EquipItem(const std::string& pinUuid, Callback<> callback);
IRequest* NewEquipLevelUp(const std::string& uuid, Callback<std::optional<game::EquipItem>> callback);
// Uses up other balls for it, which may be too few for a level.
IRequest* EquipLevelUp(const std::string& uuid, const std::vector<std::string>& materialEquipList,
                       Callback<std::optional<game::EquipItem>> callback);
IRequest* EquipUpgrade(const std::string& uuid, Callback<std::optional<game::EquipItem>> callback);
IRequest* ResetEquipAttribute(const std::string& uuid, Callback<> callback);
IRequest* LockEquipRequest(const std::string& uuid, bool lock, Callback<> callback);
IRequest* BuyPinDuration(int pinId, int buyDurationIndex, Callback<> callback);
IRequest* FragmentCompound(const std::string& uuid, Callback<std::vector<RewardItem>> callback);

}

}
