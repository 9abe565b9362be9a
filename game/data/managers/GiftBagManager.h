// Offers that the lobby advertises for a time.
#pragma once
#include "common/records/ShopRecords.h"
#include "game/core/service/Module.h"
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

    std::vector<GiftBagItem> GiftBagList; // beginners' first. GiftBagTimeRefesh tells every change
    void RemoveGiftBagData(const std::string& uuid);
    void TakeOne(const std::string& uuid);    // was bought; the last one leaves
    void Update();                            // once a second: those whose time is over leave
    std::vector<GiftBagItem> Offered() const; // without those that need a store where there is none

    bool wasShown = false;               // since sign-in
    bool CheckOpenGiftBag();             // true when one should open by itself; OnPopGiftBag then asks for it
    const GiftBagItem* NewOffer() const; // the first that the player can pay; null once their window was open

private:
    void RefreshGiftBagList();
    template <class F> void RemoveIf(F leaves);

    std::vector<GiftBagItem> noviceBags, shopBags;
};

inline GiftBagManager& Bags() { return *Module<GiftBagManager>::Instance(); }

}
