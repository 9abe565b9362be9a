// What the shop's windows are opened with.
#pragma once
#include "game/data/tables/ShopTables.h"
#include "game/net/records/RewardRecords.h"

namespace game {

enum class EShopPage { Package, Box, Currency, UpgradeMaterial };

struct ShopWindowData {
    EShopPage page{};
    CurrencyType currencyType{};
};

struct OpenBoxWindowData {
    std::vector<RewardItem> rewardList;
    const ShopData* shopData = nullptr;
    const BoxData* boxData = nullptr;
    bool isTutorialOpen = false;
};

struct PackagePopupWindowData {
    ShopPackage package;
};

}
