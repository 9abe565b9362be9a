// What the shop's windows are opened with.
#pragma once
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/canvas/RectTransform.h"

namespace game {

enum class EShopPage { Package, Box, Currency, UpgradeMaterial };

struct ShopWindowData {
    EShopPage page{};
    CurrencyType currencyType{};
};

namespace ShopState {
inline bool entered = false;     // the player sees the shop
inline bool openedChest = false; // since then: it comes back with its chests
}

struct OpenBoxWindowData {
    std::vector<RewardItem> rewardList;
    int shopId = 0; // row of ShopData, when it was bought there
    int boxId = 0;  // row of BoxData; needless with the other
    bool isTutorialOpen = false;
};

struct NewGiftBagParam {
    int index = 0;                             // of the page to begin with
    engine::Handle<engine::RectTransform> pos; // grows out of this, and shrinks back
};

struct PackagePopupWindowData {
    ShopPackage package;
    bool continueCheck = true; // the next new one follows
};

}
