#include "game/data/managers/GiftBagManager.h"

namespace game {

namespace {

std::vector<GiftBagItem> ToBags(std::vector<ShopPackage> packages) {
    std::ranges::stable_sort(packages, {}, &ShopPackage::id);
    std::vector<GiftBagItem> bags;
    for (ShopPackage& package : packages) {
        const auto seconds = package.timeRemain;
        if (seconds != 0) bags.push_back({std::move(package), seconds < 0, Countdown(double(seconds))});
    }
    return bags;
}

}

void GiftBagManager::SetNoviceBagData(std::vector<ShopPackage> packages) {
    noviceBags = ToBags(std::move(packages));
    RefreshGiftBagList();
}

void GiftBagManager::SetShopBagData(std::vector<ShopPackage> packages) {
    std::erase_if(packages,
                  [](const ShopPackage& package) { return package.isShopShow || package.buyCount <= 0; });
    shopBags = ToBags(std::move(packages));
    RefreshGiftBagList();
}

void GiftBagManager::RefreshGiftBagList() {
    GiftBagList = noviceBags;
    GiftBagList.insert(GiftBagList.end(), shopBags.begin(), shopBags.end());
}

}
