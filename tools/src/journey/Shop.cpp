/*
 * Buys in the shop and the lobby, with test services standing in for videos and payment while a
 * chapter's function runs. Most of the way is in tables of touches; functions fill in where a list
 * must be scrolled, rewards lie in the way or a chest takes an unknown number of taps. What is
 * bought can cover the tabs, so each change of page for money passes the rewards first. OpenChest
 * expects that the touch before it has already set a chest opening.
 */
#include "tools/src/journey/Shop.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/RectTransform.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "tools/src/journey/Looks.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Offers.h"

using namespace engine;
using namespace game;

namespace {

// ---- for coins, cash or a video

constexpr Looks kChestFromItsPopup = {
    {"=shop_chests", "shop-chests"}, {"ShopChest/board", "chest-popup"}, {"one"}};
constexpr Looks kOtherGoods = {
    {"topbar/coin", "shop-coins"},                         // where coins are sold
    {"coins/buy", "coins-bought"},           {"pageTabs"}, // past what was bought
    {"=equip_tab_parts", "shop-parts"},      {"ShopMaterial/plus"},
    {"ShopMaterial/buy", "material-bought"}, {"pageTabs"},
};

// ---- for money

constexpr Looks kOffers = {{"=shop_offers", "shop-offers"}, {"BallPackage/buy", "package-for-money"}};
constexpr Looks kBag = {
    {"gift", "gift-bag"}, // of what the lobby advertises; the first page is wanted
    {"GiftBagWnd/left"},  {"GiftBagWnd/left"}, {"GiftBagWnd/left"}, {"pages/buy", "gift-bag-bought"},
};
constexpr Looks kSubscription = {
    {"petty", "subscription"},
    {"basic", "subscription-details"},
    {"PettyExplainWnd/buy", "subscribed"},
    {"=subscription_packs", "daily-packs"},
    {"PackRow/first/buy", "daily-pack-taken"},
    {"PackRow/second/buy", "daily-pack-bought"},
    {"PettyWnd/close"},
};

bool PassRewardsAndGoTo(Stage& stage, ELobbyPage page) {
    PassRewards(stage);
    if (!TouchTabOf(stage, page)) return false;
    stage.Run(1.5f);
    return true;
}

bool ScrollToLastPackage(Stage& stage) {
    constexpr int kPulls = 5;
    PassRewards(stage);
    const Object* list = FindSeen("packages");
    if (!list) return Fail(stage, "The shop has no packages.");
    const auto corners = list->rect->WorldCorners();
    // Interpolates twice: first along two opposite edges to their middles, then between these. 0
    // is the middle of the edge from corner 0 to 3, 1 that of the edge from 1 to 2, and from 0.4
    // to 0.9 a pull covers half the list's height.
    const auto at = [&](float y) { // in the middle of the list's width, at a share of its height
        return Canvas::Main().ToScreen(
            Lerp(Lerp(corners[0], corners[3], 0.5f), Lerp(corners[1], corners[2], 0.5f), y));
    };
    // The number of pulls is fixed; nothing checks whether the end has come. The second after each
    // release lets the list come to rest.
    for (int pulls = 0; pulls < kPulls; pulls++) {
        stage.Pull(at(0.4f), at(0.9f), 0.3f);
        stage.Release();
        stage.Run(1);
    }
    return true;
}

bool BuyPackages(Stage& stage) {
    return PassRewardsAndGoTo(stage, ELobbyPage::Shop) && LookAt(stage, kOffers) &&
           ScrollToLastPackage(stage) && LookAt(stage, {{"CurrencyPackage/buy", "package-for-cash"}});
}

// The page of the gift bag that is bought holds chests, too.
bool BuyGiftBag(Stage& stage) {
    if (!PassRewardsAndGoTo(stage, ELobbyPage::LobbyPlay) || !RefuseOffers(stage) || !LookAt(stage, kBag))
        return false;
    // The rewards lie before the chest; OpenChest would wait in vain for its window behind them.
    PassRewards(stage);
    return OpenAndLeaveChest(stage, "gift-bag-chest") && RefuseOffers(stage);
}

}

bool OpenChest(Stage& stage, const std::string& picture) {
    constexpr int kMostTaps = 60;
    const auto isOpening = [] { return IsInFront(EWindow::OpenBox); };
    // Up to 10 seconds, as the chest may come some time after the touch that bought it.
    if (!stage.RunUntil(isOpening, 10)) return Fail(stage, "No chest was opened.");
    stage.Run(1);
    stage.TakePicture(picture + "-closed");
    for (int taps = 0; taps < kMostTaps; taps++) {
        const Object* tap = FindSeen("tap");
        // The control is looked up anew before each tap. When it is gone, all is shown: 2 seconds
        // later comes the last picture. A chest that still has it after 60 taps is a failure.
        if (!tap) {
            stage.Run(2);
            stage.TakePicture(picture + "-all");
            return true;
        }
        stage.TapAndWait(*tap, 1, taps < 2 ? picture : ""); // further ones look alike
    }
    return Fail(stage, "The chest has no end.");
}

bool OpenAndLeaveChest(Stage& stage, const std::string& picture) {
    return OpenChest(stage, picture) && LookAt(stage, {{"all/close"}});
}

bool SeeShop(Stage& stage) {
    // Ends the videos on every way out, also when a step fails and the rest of the chain is
    // skipped.
    const InUse<TestVideos> videos;
    return GoTo(stage, ELobbyPage::Shop) && LookAt(stage, kChestFromItsPopup) && OpenChest(stage, "chest") &&
           LookAt(stage, {{"again/one"}}) && OpenAndLeaveChest(stage, "chest-again") &&
           LookAt(stage, {{"ShopChest/watch"}}) && OpenAndLeaveChest(stage, "chest-video") &&
           LookAt(stage, kOtherGoods);
}

bool PayForOffers(Stage& stage) {
    // Has to exist before BuyPackages, and lasts until the subscription is through.
    const InUse<TestStore> store;
    return BuyPackages(stage) && BuyGiftBag(stage) && LookAt(stage, kSubscription);
}
