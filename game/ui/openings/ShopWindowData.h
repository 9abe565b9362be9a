// What the shop and its popups are opened with, and what the shop remembers of the player's visit.
#pragma once
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/canvas/RectTransform.h"

namespace game {

enum class EShopPage { Package, Box, Currency, UpgradeMaterial };

struct ShopWindowData {
    EShopPage page{};
    CurrencyType currencyType{}; // what the page Currency shows first
};

// UIManager begins anew at each sign-in.
struct ShopState {
    bool entered = false;     // the player looks at the shop
    bool openedChest = false; // a chest was opened since the last visit, which leads back to the chests
};
inline ShopState shopState;

struct OpenBoxWindowData {
    std::vector<RewardItem> rewardList; // what is in the chest
    int shopId = 0;                     // its row of ShopData, if it was bought there; 0: it wasn't
    int boxId = 0;                      // else its row of BoxData
    bool isTutorialOpen = false;
};

// For the window with gift bags.
struct NewGiftBagParam {
    int index = 0;                             // of the bag that is shown first
    engine::Handle<engine::RectTransform> pos; // the window grows out of this, and shrinks back into it
};

struct PackagePopupWindowData {
    ShopPackage package;
    bool continueCheck = true; // the next new package opens when this one has been closed
};

}
