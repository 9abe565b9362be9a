// Routes about balls, pins and fragments: choosing which to use, and making them better. EquipDataKeeper and
// FragmentManager keep them. `uuid` is that of the item it is about.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {
struct EquipItem;
struct RewardItem;
}

namespace game::NetworkManager {

// ---- what is used
IRequest* EquipBall(const std::vector<std::string>& uuids, Callback<> callback); // all six, in their order
IRequest* EquipItem(const std::string& pinUuid, Callback<> callback);            // the pins

// ---- balls
// Raises the ball to its next level, for the experience that it has.
IRequest* NewEquipLevelUp(const std::string& uuid, Callback<std::optional<game::EquipItem>> callback);
// Uses up other balls, whose experience the ball gets. That may be too little for a level.
IRequest* EquipLevelUp(const std::string& uuid, const std::vector<std::string>& materialEquipList,
                       Callback<std::optional<game::EquipItem>> callback);
// Raises the ball to a better class, for materials.
IRequest* EquipUpgrade(const std::string& uuid, Callback<std::optional<game::EquipItem>> callback);
IRequest* ResetEquipAttribute(const std::string& uuid, Callback<> callback);
IRequest* LockEquipRequest(const std::string& uuid, bool lock, Callback<> callback); // it isn't used up then
IRequest* FragmentCompound(const std::string& uuid, Callback<std::vector<RewardItem>> callback); // to a ball

// ---- pins
// Makes them last longer, by one of the offers that the pins' row lists.
IRequest* BuyPinDuration(int pinId, int buyDurationIndex, Callback<> callback);

}
