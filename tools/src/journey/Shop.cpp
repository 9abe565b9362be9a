#include "tools/src/journey/Shop.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/RectTransform.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/journey/FirstDays.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Offers.h"

#include <cstdio>

using namespace engine;
using namespace game;

namespace {

constexpr Look kFromThePopup[] = {
    {"=shop_chests", "shop-chests"}, {"ShopChest/board", "chest-popup"}, {"one"}};
constexpr Look kOneMore[] = {{"again/one"}};
constexpr Look kLeaveShop[] = {{"all/close"}};
constexpr Look kForAVideo[] = {{"ShopChest/watch"}};
constexpr Look kOtherGoods[] = {
    {"topbar/coin", "shop-coins"},           // where coins are sold
    {"coins/buy", "coins-bought"},           //
    {"pageTabs"},                            // past what was bought
    {"=equip_tab_parts", "shop-parts"},      //
    {"ShopMaterial/plus"},                   //
    {"ShopMaterial/buy", "material-bought"}, //
    {"pageTabs"},
};

constexpr Look kOffers[] = {{"=shop_offers", "shop-offers"}, {"BallPackage/buy", "package-for-money"}};
constexpr Look kLastOffer[] = {{"CurrencyPackage/buy", "package-for-cash"}};
constexpr Look kBag[] = {{"gift", "gift-bag"}, // of what the lobby advertises; the first page is wanted
                         {"GiftBagWnd/left"},
                         {"GiftBagWnd/left"},
                         {"GiftBagWnd/left"},
                         {"pages/buy", "gift-bag-bought"}};
constexpr Look kSubscription[] = {
    {"petty", "subscription"},                 //
    {"basic", "subscription-details"},         //
    {"PettyExplainWnd/buy", "subscribed"},     //
    {"=subscription_packs", "daily-packs"},    //
    {"PackRow/first/buy", "daily-pack-taken"}, //
    {"PackRow/second/buy", "daily-pack-bought"},
    {"PettyWnd/close"},
};

}

bool OpenChest(Stage& stage, const char* picture) {
    constexpr int kMost = 60;
    const auto front = [] { return UIManager::Instance().Front()->WindowId(); };
    if (!stage.RunUntil([&] { return front() == EWindow::OpenBox; }, 10)) {
        stage.TakePicture("lost");
        std::fprintf(stderr, "No chest was opened.\n");
        return false;
    }
    stage.Run(1);
    stage.TakePicture(std::string(picture) + "-closed");
    for (int taps = 0; taps < kMost; taps++) {
        const Object* tap = FindSeen("tap");
        if (!tap) {
            stage.Run(2);
            stage.TakePicture(std::string(picture) + "-all");
            return true;
        }
        stage.Tap(*tap);
        stage.Run(1);
        if (taps < 2) stage.TakePicture(picture);
    }
    std::fprintf(stderr, "The chest has no end.\n");
    return false;
}

bool SeeShop(Stage& stage) {
    TestVideos::Use();
    if (!GoTo(stage, ELobbyPage::Shop)) return false;
    const bool hasSeen =
        LookAt(stage, kFromThePopup) && OpenChest(stage, "chest") && LookAt(stage, kOneMore) &&
        OpenChest(stage, "chest-again") && LookAt(stage, kLeaveShop) && LookAt(stage, kForAVideo) &&
        OpenChest(stage, "chest-video") && LookAt(stage, kLeaveShop) && LookAt(stage, kOtherGoods);
    TestVideos::End();
    return hasSeen;
}

bool PayForOffers(Stage& stage) {
    TestStore::Use();
    const auto go = [&stage](ELobbyPage page) {
        PassRewards(stage);
        const Object* tabs = FindSeen("tabs");
        if (tabs) stage.Tap(*tabs->Children()[std::size_t(page)]);
        stage.Run(1.5f);
        return tabs != nullptr;
    };
    const auto scroll = [&stage] {
        PassRewards(stage);
        const Object* list = FindSeen("packages");
        if (!list) return false;
        const auto corners = list->rect->WorldCorners();
        const auto at = [&](float y) {
            return Canvas::Main().ToScreen(
                Lerp(Lerp(corners[0], corners[3], 0.5f), Lerp(corners[1], corners[2], 0.5f), y));
        };
        for (int pulls = 0; pulls < 5; pulls++) {
            stage.Pull(at(0.4f), at(0.9f), 0.3f);
            stage.Release();
            stage.Run(1);
        }
        return true;
    };
    const auto openChests = [&stage] { // the bag's first page holds some
        PassRewards(stage);
        return OpenChest(stage, "gift-bag-chest") && LookAt(stage, kLeaveShop);
    };
    const bool hasPaid = go(ELobbyPage::Shop) && LookAt(stage, kOffers) && scroll() &&
                         LookAt(stage, kLastOffer) && go(ELobbyPage::LobbyPlay) && RefuseOffers(stage) &&
                         LookAt(stage, kBag) && openChests() && RefuseOffers(stage) &&
                         LookAt(stage, kSubscription);
    TestStore::End();
    return hasPaid;
}
