// What coins and cash buy.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {

enum class EGetShopBoxMethod;
struct RewardItem;

namespace NetworkManager {

IRequest* GetShopInfo(Callback<> callback);
// Rewards, and what was in their chests.
IRequest* GetShopPackage(const std::string& uuid,
                         Callback<std::vector<RewardItem>, std::vector<RewardItem>> callback);
IRequest* GetShopBox(int shopConfigId, EGetShopBoxMethod method, Callback<std::vector<RewardItem>> callback);
IRequest* BuyShopCurrency(int shopConfigId, Callback<> callback);
IRequest* BuyShopMaterial(int shopConfigId, int num, Callback<std::optional<RewardItem>> callback);

}

}
