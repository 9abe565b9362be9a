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
// Opens a chest, or ten: for money, for a video, or the first one for nothing. Calls back with what was in
// it. If the server refuses, it tells when the next video counts, which ShopDataKeeper then knows.
IRequest* GetShopBox(int shopConfigId, EGetShopBoxMethod method, Callback<std::vector<RewardItem>> callback);
IRequest* BuyShopCurrency(int shopConfigId, Callback<> callback);
IRequest* BuyShopMaterial(int shopConfigId, int num, Callback<std::optional<RewardItem>> callback);

}
