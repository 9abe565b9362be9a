// Routes about what coins and cash buy in the shop. ShopDataKeeper keeps the offers.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {
enum class EGetShopBoxMethod;
struct RewardItem;
}

namespace game::NetworkManager {

IRequest* GetShopInfo(Callback<> callback);
// Buys a package. Calls back with its rewards, and with what was in those that are chests.
IRequest* GetShopPackage(const std::string& uuid,
                         Callback<std::vector<RewardItem>, std::vector<RewardItem>> callback);
IRequest* GetShopBox(int shopConfigId, EGetShopBoxMethod method, Callback<std::vector<RewardItem>> callback);
IRequest* BuyShopCurrency(int shopConfigId, Callback<> callback);
IRequest* BuyShopMaterial(int shopConfigId, int num, Callback<std::optional<RewardItem>> callback);

}
