#include "game/data/managers/GiftBagManager.h"

#include "common/Find.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/Offers.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

// They take the place of the former bags of their kind.
void GiftBagManager::Replace(std::vector<ShopPackage> packages, bool areForNovices) {
    std::erase_if(GiftBagList, [&](const GiftBagItem& bag) { return bag.isForNovices == areForNovices; });
    std::ranges::stable_sort(packages, {}, &ShopPackage::id);
    for (ShopPackage& package : packages) {
        const auto seconds = package.timeRemain; // below 0: for good; 0: the offer is over
        if (seconds == 0) continue;
        GiftBagList.push_back({std::move(package), seconds < 0, Countdown(double(seconds)), areForNovices});
    }
    std::ranges::stable_partition(GiftBagList, &GiftBagItem::isForNovices);
    SignalMgr::Raise<EGameEvent::GiftBagTimeRefesh>();
}

void GiftBagManager::SetShopBagData(std::vector<ShopPackage> packages) {
    std::erase_if(packages,
                  [](const ShopPackage& package) { return package.isShopShow || package.buyCount <= 0; });
    Replace(std::move(packages), false);
}

template <class F> void GiftBagManager::RemoveIf(F isOver) {
    if (std::erase_if(GiftBagList, isOver) > 0) SignalMgr::Raise<EGameEvent::GiftBagTimeRefesh>();
}

void GiftBagManager::RemoveGiftBagData(const std::string& uuid) {
    RemoveIf([&](const GiftBagItem& bag) { return bag.item.uuid == uuid; });
}

void GiftBagManager::TakeOne(const std::string& uuid) {
    for (GiftBagItem& bag : GiftBagList)
        if (bag.item.uuid == uuid) bag.item.buyCount--;
    RemoveIf([&](const GiftBagItem& bag) { return bag.item.uuid == uuid && bag.item.buyCount <= 0; });
}

void GiftBagManager::Update() {
    RemoveIf([](const GiftBagItem& bag) { return !bag.isUnlimit && bag.time.IsOver(); });
}

std::vector<GiftBagItem> GiftBagManager::Offered() const {
    std::vector<GiftBagItem> offered = GiftBagList;
    std::erase_if(offered, [](const GiftBagItem& bag) { return !CanBeHad(bag.item); });
    return offered;
}

std::vector<std::string> GiftBagManager::OfferedIds() const {
    std::vector<std::string> ids;
    for (const GiftBagItem& bag : Offered()) ids.push_back(bag.item.uuid);
    return ids;
}

const GiftBagItem* GiftBagManager::NewOffer() const {
    if (wasShown) return nullptr;
    return FindBy(GiftBagList, true, [](const GiftBagItem& bag) { return CanBePaid(bag.item); });
}

bool GiftBagManager::CheckOpenGiftBag() {
    // Two of the bags are only advertised on a player's first days. These are their rows in GiftData.
    constexpr int kChallenge = 45, kGrowUp = 46, kLastDay = 3;
    if (!NewOffer()) return false;
    const bool hasOthers = std::ranges::any_of(GiftBagList, [](const GiftBagItem& bag) {
        return bag.item.id != kChallenge && bag.item.id != kGrowUp;
    });
    if (!hasOthers && Player().loginDay > kLastDay) return false;
    SignalMgr::Raise<EGameEvent::OnPopGiftBag>();
    return true;
}

}
