// Gift bags: packages that the lobby advertises, most of them for a time only. Some are for beginners; the
// others come with the shop's packages, but the shop itself doesn't show them.
#pragma once
#include "common/records/ShopRecords.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

struct GiftBagItem {
    ShopPackage item;
    bool isUnlimit = false; // there is no end to the offer
    Countdown time;         // until it ends
    bool isForNovices = false;
};

class GiftBagManager : public engine::Entity {
public:
    // All bags for beginners.
    void SetNoviceBagData(std::vector<ShopPackage> packages) { Replace(std::move(packages), true); }
    void SetShopBagData(std::vector<ShopPackage> packages); // all packages of the shop

    std::vector<GiftBagItem> GiftBagList;        // beginners' bags first; new and removed ones raise a signal
    std::vector<GiftBagItem> Offered() const;    // those that can be had here
    std::vector<std::string> OfferedIds() const; // their uuids
    void RemoveGiftBagData(const std::string& uuid);
    void TakeOne(const std::string& uuid); // it was bought; after the last time, it is removed
    void Update();                         // once a second: removes those whose time is over

    // ---- the window with the bags opens by itself once after each sign-in
    bool wasShown = false;               // that window has been open
    const GiftBagItem* NewOffer() const; // the first that the player can pay, until the list changes; or null
    bool CheckOpenGiftBag();             // if it is time for the window, raises OnPopGiftBag, and gives true

private:
    void Replace(std::vector<ShopPackage> packages, bool areForNovices);
    template <class F> void RemoveIf(F isOver);
};

inline GiftBagManager& Bags() { return *Module<GiftBagManager>::Instance(); }

}
