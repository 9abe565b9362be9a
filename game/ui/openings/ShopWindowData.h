// What the shop's windows are opened with.
#pragma once
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"

namespace game {

enum class EShopPage { Package, Box, Currency, UpgradeMaterial };

struct ShopWindowData {
    EShopPage page{};
    CurrencyType currencyType{};
};

namespace ShopState {
inline bool entered = false; // since signing in
}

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
