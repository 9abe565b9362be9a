/*
 * Moves the lobby's dock, marks the chosen tab and counts what is new for the shop, equipment and
 * social tabs. Listen ties signals to the Update methods, which count afresh from the keepers and
 * managers, so a missed or repeated signal can't make a dot drift. ShowChosen lays out every tab
 * again for the page it is given. Hiding and showing both go through SetHidden, which keeps
 * isHidden equal to the last request.
 */
#include "game/lobby/LobbyDock.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/UserFeatureManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LobbyDock)

namespace {
constexpr float kTabSeconds = 0.2f, kDockSeconds = 0.3f;
// Lengths are canvas units.
constexpr float kHiddenHeight = -300;
constexpr float kChosenScale = 1.05f, kOtherScale = 0.84f; // of the icons
constexpr float kChosenHeight = 150, kOtherHeight = 108;   // where they lie
}

void LobbyDock::Listen() {
    // The lobby calls this each time it is entered. Without clearing, the handlers would pile up.
    subscriptions.Clear();
    subscriptions.Add<EGameEvent::HideBottom>(this, &LobbyDock::HideBottom);
    subscriptions.Add<EGameEvent::ShowBottom>(this, &LobbyDock::ShowBottom);
    subscriptions.Add<EGameEvent::OnGetFriendList>(this, &LobbyDock::UpdateSocialDot);
    subscriptions.Add<EGameEvent::FriendListRefresh>(this, &LobbyDock::UpdateSocialDot);
    subscriptions.Add<EGameEvent::ClubDataRefresh>(this, &LobbyDock::UpdateSocialDot);
    subscriptions.Add<EGameEvent::InviteRefresh>(this, &LobbyDock::UpdateSocialDot);
    subscriptions.Add<EGameEvent::OnGetNewEquipment>(this, &LobbyDock::UpdateEquipDot);
    subscriptions.Add<EGameEvent::OnBallLevelUp>(this, &LobbyDock::UpdateEquipDot);
    subscriptions.Add<EGameEvent::EquipmentUpdate>(this, &LobbyDock::UpdateEquipDot);
    subscriptions.Add<EGameEvent::OnNewEquipmentViewed>(this, &LobbyDock::UpdateEquipDot);
    subscriptions.Add<EGameEvent::DisplayPackagePopup>(this, &LobbyDock::UpdateShopDot);
    subscriptions.Add<EGameEvent::OnGetShopInfo>(this, &LobbyDock::UpdateShopDot);
    subscriptions.Add<EGameEvent::ShopDotPackageChanged>(this, &LobbyDock::UpdateShopDot);
}

// ---- the tabs

void LobbyDock::ShowChosen(ELobbyPage page, bool animates) {
    if (page == ELobbyPage::Social) tabs->ShowCount(int(page), 0); // the player sees now what is new there
    if (isHidden) ShowBottom();
    const float seconds = animates ? kTabSeconds : 0.f;
    // Without animation the tween is still made, but completed at once, so both ways end in the
    // same place.
    const auto move = [animates](Tween tween) {
        tween.SetEase(Ease::OutBack);
        if (!animates) tween.Complete();
    };
    // A quick second choice comes while the first still moves; the old tween would go on pulling
    // the plate to the former tab.
    Tween::KillAll(*plate);
    // The middle of the tab, which holds only while all tabs are equally wide: at a width of 200,
    // page 2 gives 200 * 2.5 = 500.
    move(Tween::Anchored(*plate->rect, {Tab(page).Size().x * (float(page) + 0.5f), 0}, seconds));
    for (const LobbyTab& each : kLobbyTabs) {
        const bool isChosen = each.tab == page;
        const Object& tab = Tab(each.tab).Owner();
        Object &icon = NeedChild(tab, "icon"), &label = NeedChild(tab, "label");
        const float scale = isChosen ? kChosenScale : kOtherScale;
        Tween::KillAll(icon);
        Tween::KillAll(label);
        move(Tween::Scale(icon, {scale, scale, 1}, seconds));
        move(Tween::Anchored(*icon.rect, {0, isChosen ? kChosenHeight : kOtherHeight}, seconds));
        label.SetActive(isChosen);
        if (!isChosen) continue;
        // Set back at each call, so that the label grows again even if its tab was chosen before.
        label.SetLocalScale({0.7f, 0.7f, 1});
        move(Tween::Scale(label, {1, 1, 1}, seconds));
    }
}

void LobbyDock::SetHidden(bool hides) {
    isHidden = hides;
    // Stops a move the other way that is still under way; the new one starts from wherever the
    // dock is.
    Tween::KillAll(Owner());
    Tween::Anchored(*Owner().rect, {0, hides ? kHiddenHeight : 0}, kDockSeconds);
}

// ---- red dots

void LobbyDock::UpdateShopDot() {
    const ShopDataKeeper& shop = Shop();
    const bool hasFreeBox = shop.WatchAdGetChestCount() > 0 && MoPubAdManager::IsVideoAvailable();
    // Free chests add one at most, and only while a video is available: 2 unviewed packages and 3
    // chests give 3, or 2 without a video.
    tabs->ShowCount(int(ELobbyPage::Shop), shop.UnviewedPackageCount() + (hasFreeBox ? 1 : 0));
}

void LobbyDock::UpdateEquipDot() {
    const int ballsToCompound = Shards().IsShowRedDot(); // out of shards
    tabs->ShowCount(int(ELobbyPage::Equip),
                    CountBallsToSee() + Equipment().GetNewPinCount() + ballsToCompound);
}

bool LobbyDock::IsSocialOpen() {
    return UserFeatureManager::Instance().IsUnlocked({Features::Friends, Features::Club});
}

void LobbyDock::UpdateSocialDot() {
    const InviteManager& invites = *Module<InviteManager>::Instance();
    // A negative number of invites counts as 0, lest it cancel other news: 2 requests and -1 give
    // 2, not 1.
    const int news = int(Friends().requestPlayerList.size()) + Clubs().DotNumber() +
                     std::max(invites.data.num, 0) + invites.WaitingGifts();
    // A closed tab stays in the dock, dimmed and without a dot however much news there is.
    const bool isOpen = IsSocialOpen();
    tabs->ShowCount(int(ELobbyPage::Social), isOpen ? news : 0);
    CanvasGroup::Of(NeedChild(Tab(ELobbyPage::Social).Owner(), "icon")).alpha = isOpen ? 1.f : 0.45f;
}

}
