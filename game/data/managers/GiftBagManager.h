// Offers that the lobby advertises for a time.
#pragma once
#include "common/records/ShopRecords.h"
#include "game/core/util/Countdown.h"

namespace game {

struct GiftBagItem {
    ShopPackage item;
    bool isUnlimit = false;
    Countdown time; // unless it is unlimited
};

class GiftBagManager : public engine::Entity {
public:
    void SetNoviceBagData(std::vector<ShopPackage> packages); // of beginners
    void SetShopBagData(std::vector<ShopPackage> packages);   // those that the shop doesn't show itself

    std::vector<GiftBagItem> GiftBagList; // beginners' first

    bool wasShown = false;   // since sign-in
    bool CheckOpenGiftBag(); // true when one should open by itself; OnPopGiftBag then asks for it

private:
    void RefreshGiftBagList();

    std::vector<GiftBagItem> noviceBags, shopBags;
};

}
