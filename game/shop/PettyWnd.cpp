// The popup with two screens: subscriptions, and the packs that can be had so many times a day (PettyItem).
#include "engine/platform/Program.h"
#include "engine/scene/Layout.h"
#include "game/api/PurchaseRoutes.h"
#include "game/core/providers/StoreService.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/service/Module.h"
#include "game/core/settings/WebAddresses.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/managers/PerttyManager.h"
#include "game/shop/PettyItem.h"
#include "game/shop/SubscriptionPurchase.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/cells/ChestContents.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/PettyExplainParam.h"

using namespace engine;

namespace game {

namespace {

// Offers one of the two subscriptions, unless the player has it, or the better one.
class UISubscriptionButton final : public View {
public:
    // Carries no type: PettyWnd connects each of its two buttons to a handler that knows which one
    // it is.
    Event<> clicked;

    void RefreshItem(ESubsriptionType type) {
        const SubscriptionData& config = PerttyManager::SubscriptionConfigData();
        const bool isBasic = type == ESubsriptionType::Basic;
        // A player with the basic subscription no longer sees the basic offer but still sees the
        // premium one. With premium, both are hidden.
        Owner().SetActive(isBasic ? !Perks().IsSubscription() : !Perks().IsPremiumSubscription());
        // Tested for presence first, since there may be no subscription data yet; then the free
        // days are offered too.
        freeDays->SetActive(!Perks().Subscription || !Perks().Subscription->hadFreeDays);
        txtFree->SetText(LocalizeKey::Format("subscription_free_days", config.freeDay));
        const int discount = isBasic ? config.basicDiscount : config.premiumDiscount;
        badge->SetActive(discount > 0);
        txtDiscount->SetText(GameUtil::GetDiscountString(discount));
        txtPrice->SetText(
            GameUtil::GetCpPrice(isBasic ? config.basicIdentiferId : config.premiumIdentiferId));
        ApplyStyle(Owner(), isBasic ? "main-idle" : "main-ready");
    }

private:
    void OnBuyClick() { clicked.Raise(); }

    Part<> badge{this, "discount"}, freeDays{this, "freeDays"};
    Part<Text> txtDiscount{this, "discount"}, txtFree{this, "free"}, txtPrice{this, "price"};
    Part<Button> btnBuy{this, ".", &UISubscriptionButton::OnBuyClick};
};
REGISTER_COMPONENT(UISubscriptionButton)

// Two packs beside each other.
class PettyLineItem final : public View {
public:
    // Public, because PettyWnd::ShowRow fills the two cells directly.
    Part<PettyItem> first{this, "first"}, second{this, "second"};
};
REGISTER_COMPONENT(PettyLineItem)

class PettyWnd final : public WindowBase {
public:
    static void FillSample() {
        PerttyManager& subscriptions = Perks();
        subscriptions.RefreshSubscriptionData(game::Subscription{});
        subscriptions.SubscriptionSwitch = true;
        subscriptions.GiftBagDatas = {{.id = 2, .count = 3}};
        // The decimal point makes this a division of doubles: 86400 / 5 = 17280 seconds, or 4
        // hours and 48 minutes.
        subscriptions.Time = Countdown(24 * 3600 / 5.);
    }
    void OnCreate() override;
    void OnEnterBegin(const std::any& data) override;
    void OnLeaveBegin() override {
        subscriptions.Clear();
        // The function behind this connection writes to txtState through this window, so it is cut
        // when the window leaves.
        state.Reset();
    }

private:
    // The values serve as indexes of the tabs and the screens, so their order must match the
    // layout: Offer is 0 and Packs is 1.
    enum Screen { Offer, Packs };
    void Refresh();
    void RefreshSubscription();
    void RefreshPacks(ListView::Place place = ListView::Place::Kept);
    void OnScreen(int screen);

    // ---- subscriptions
    void OnBasic() { OnSubscriptionClick(ESubsriptionType::Basic); }
    void OnPremium() { OnSubscriptionClick(ESubsriptionType::Premium); }
    void OnSubscriptionClick(ESubsriptionType type);
    void OnRestoreClick();
    void OnQuerySubscription();
    void OnRestoreResponse() { // also when there is nothing to restore
        UIManager::Instance().ShowTip(LocalizeKey::Get("subscription_resume_success"), true);
    }
    void OnIntroduceClick() {
        UIManager::Instance().ShowPopupWindow(EWindow::PettyExplainWnd,
                                              ShowOption::Data(PettyExplainParam{}));
    }
    static void OnSubscriptionPauseClick(); // opens the store's page, where the payment can be mended
    void OnPrivacyClick() { ShowPrivacyPolicy(); }
    void OnAutoRenewal() { ShowTermsOfUse(); }

    // ---- packs
    void ShowRow(PettyLineItem& row, int index);
    void OnBuyGiftBagClick(int id);
    void TakeFreePack(int id);
    // Shows what was in a pack.
    void SetAwardData(int id, const std::vector<RewardItem>& items, const std::vector<RewardItem>& boxItems);
    void OnDescClick(int boxId, Object* cell);
    void OnPeriodOver();

    using Self = PettyWnd;
    Part<TabBar> tabs{this, "tabs"};
    Part<PageView> screens{this, "screens"};
    Part<Text> txtContent{this, "perks"}, txtState{this, "state"};
    Part<UISubscriptionButton> btnBasic{this, "basic"}, btnPremium{this, "premium"};
    Part<Button> btnRestore{this, "restore", &Self::OnRestoreClick},
        btnIntroduce{this, "introduce", &Self::OnIntroduceClick},
        privacy{this, "privacy", &Self::OnPrivacyClick}, terms{this, "terms", &Self::OnAutoRenewal};
    Part<CountdownLabel> countdown{this, "countdown"};
    Part<ListView> viewLoopList{this, "packs"};
    Part<BubblePopupWindow> tipBubble{this, "about"};
    // Pointers to table rows, which this window doesn't own. ShowRow finds its packs here by
    // index, so the list is filled before the rows are shown.
    std::vector<const LimitedPackData*> packs;
    Subscriptions subscriptions;
    engine::Connection state;
};
REGISTER_WINDOW(PettyWnd, PettyWnd, Popup, "Popup/PettyWnd", "订阅/限定礼包界面")

void PettyWnd::OnCreate() {
    // Connected once, when the window is made, and not at each opening; otherwise a single click
    // would run its handler several times.
    screens->changing.Connect(this, &PettyWnd::OnScreen);
    btnBasic->clicked.Connect(this, &PettyWnd::OnBasic);
    btnPremium->clicked.Connect(this, &PettyWnd::OnPremium);
    countdown->ended.Connect(this, &PettyWnd::OnPeriodOver);
    viewLoopList->AddKind<PettyLineItem>("Cell/PackRow",
                                         [this](PettyLineItem& row, int index) { ShowRow(row, index); });
}

void PettyWnd::OnEnterBegin(const std::any&) {
    // Cleared before adding, so that entering again can't leave two subscriptions to the same
    // signal.
    subscriptions.Clear();
    subscriptions.Add<EGameEvent::SubscriptionSyncData>(this, &Self::RefreshSubscription);
    subscriptions.Add<EGameEvent::ChangeLanguage, EGameEvent::RefreshLimitDot>(this, &Self::Refresh);
    // Has to be connected before Refresh, because RefreshSubscription resets the timer and the
    // state text arrives through this connection at once.
    state = Perks().OnRefreshSubsState.Add([this](const std::string& text) { txtState->SetText(text); });
    tabs->Choose(Offer);
    Refresh();
    if (!Perks().IsPauseSubscription()) return;
    // Comes after the window is filled. The function given is the one that opens the store's page,
    // where the player can mend the payment.
    UIManager::Instance().ShowCommonPopup("", LocalizeKey::Get("subscription_problem_des"),
                                          LocalizeKey::yes(), LocalizeKey::no(),
                                          &PettyWnd::OnSubscriptionPauseClick);
}

void PettyWnd::Refresh() {
    RefreshSubscription();
    RefreshPacks();
}

void PettyWnd::OnScreen(int screen) {
    // Refreshes just the screen that is coming up. The packs start at the top here, while a
    // refresh by a signal keeps the place where the player was.
    if (screen == Packs)
        RefreshPacks(ListView::Place::Top);
    else
        RefreshSubscription();
}

// ---- subscriptions

void PettyWnd::RefreshSubscription() {
    txtContent->SetText(SubscriptionPerks());
    Perks().ResetTimer(); // so that txtState is told at once
    btnBasic->RefreshItem(ESubsriptionType::Basic);
    btnPremium->RefreshItem(ESubsriptionType::Premium);
    OfferPages(*privacy, *terms);
}

// Where the server has the switch off, players read about it before they buy.
void PettyWnd::OnSubscriptionClick(ESubsriptionType type) {
    // With the switch on, the purchase starts right here, and the empty function leaves this
    // window open afterwards.
    if (Perks().SubscriptionSwitch) return Subscribe(ThisOpening(), type, [] {});
    // Here the purchase is started by the buy button of PettyExplainWnd, which gets the type along
    // and is told by true to show that button.
    UIManager::Instance().ShowPopupWindow(EWindow::PettyExplainWnd,
                                          ShowOption::Data(PettyExplainParam{true, type}));
}

// Looks for subscriptions that the player has bought in the store, and lets the server check them.
void PettyWnd::OnRestoreClick() {
    StoreService& store = StoreService::Instance();
    if (!store.IsAvailable()) return UIManager::Instance().ShowTip(LocalizeKey::Get("not_available"), true);
    // The callback owns the loading sign, so the sign lasts until the store answers. It is mutable
    // because it resets what it has captured.
    store.QueryPurchases([answer = WhileShown(&PettyWnd::OnQuerySubscription),
                          waiting = UIManager::Instance().ShowLoading()](bool isComplete) mutable {
        // Taken away before either outcome, so that it doesn't stay behind the answer or the tip.
        waiting.reset();
        if (isComplete) return answer();
        TipTerm("store_silent");
    });
}

void PettyWnd::OnQuerySubscription() {
    const auto receipts = PerttyManager::GetGoogleSubscriptionReceiptList();
    // With no receipts there is nothing for the server to check, so the player gets the same
    // answer without a request.
    if (receipts.empty()) return OnRestoreResponse();
    Request([=](auto reply) { return NetworkManager::SubscriptionQueryRequest("", receipts, true, reply); },
            &PettyWnd::OnRestoreResponse);
}

// Static, since it is passed to the popup as a plain function and uses nothing of the window.
void PettyWnd::OnSubscriptionPauseClick() {
    std::string page = WebAddresses::storeSubscriptions;
    // With a subscription, its product and the app are added to the address, so that the page
    // opens at that one. Without one, the general page is opened.
    if (Perks().IsSubscription())
        page += Concat("?sku=",
                       Perks().IsBasicSubscription() ? PerttyManager::BasicIdentiferId()
                                                     : PerttyManager::PremiumIdentiferId(),
                       "&package=", SysInfo::appPackage);
    OpenInBrowser(page);
}

// ---- packs

void PettyWnd::RefreshPacks(ListView::Place place) {
    // Read before the list is shown, because the number of rows and the contents of each row come
    // from this vector.
    packs = PerttyManager::PackDatas();
    countdown->CountDown(Perks().Time);
    tabs->ShowCount(Packs, Perks().LimitBagDotNumber());  // the free ones
    // Adding 1 rounds up: 5 packs need (5 + 1) / 2 = 3 rows, 4 packs need 2, and none need 0.
    viewLoopList->Show(int(packs.size() + 1) / 2, place); // two in each row
}

void PettyWnd::ShowRow(PettyLineItem& row, int index) {
    // Row 2 holds the packs 4 and 5. With 5 packs in all, place 5 is past the end and the second
    // cell is hidden.
    const std::size_t first = std::size_t(index) * 2;
    for (const std::size_t place : {first, first + 1}) {
        PettyItem& cell = place == first ? *row.first : *row.second;
        cell.Owner().SetActive(place < packs.size());
        if (place >= packs.size()) continue;
        // Without this, a row that is shown again would keep its earlier connection as well, and
        // one press would start the purchase twice.
        cell.bought.Clear(); // the list uses its rows again
        cell.bought.Connect(this, &PettyWnd::OnBuyGiftBagClick);
        cell.chestAsked.Clear();
        cell.chestAsked.Connect(this, &PettyWnd::OnDescClick);
        cell.RefreshItem(*packs[place]);
    }
}

// The server is asked first for the new period; Refresh then reads the packs and starts the
// countdown from the new time.
void PettyWnd::OnPeriodOver() { Request(&NetworkManager::PrettyRefreshRequest, &PettyWnd::Refresh); }

// What a pack has brought is shown even if the player has closed the window meanwhile.
void PettyWnd::OnBuyGiftBagClick(int id) {
    const auto* pack = FindRow<LimitedPackData>(id);
    // An id without a row is ignored, since the row decides whether the pack is free or goes
    // through the store.
    if (!pack) return;
    if (pack->purchaseId == 0) return TakeFreePack(id);
    // The payment may end long after the click, so the function holds a handle to the window
    // instead of a bare pointer and tests it before use.
    const auto paid = [self = Handle(*this), id](EErrorCode code,
                                                 const std::optional<PurchaseVerifyResponse>& reply) {
        // CheckPayment stands first, so it gets the code of each outcome, even when there is no
        // reply or the window is gone.
        if (CheckPayment(code) && reply && self)
            self->SetAwardData(id, reply->rewardItems, reply->chestRewardItems);
    };
    IAPManager::Instance().PurchaseLimitBagCash(pack->purchaseId, id, paid);
}

void PettyWnd::TakeFreePack(int id) {
    // The first function tells whether the window still exists, which matters to the last one, as
    // it uses this window directly.
    SendWithRetry([self = Handle(*this)] { return bool(self); },
                  [id](auto reply) { return NetworkManager::LimitFreeGiftBagRequest(id, reply); },
                  [this, id](const std::optional<GiftBagRewardResponse>& reply) {
                      if (reply) SetAwardData(id, reply->datas, reply->boxDatas);
                  });
}

// Free and paid packs both end here. The goods are shown first, then the signals are raised,
// whatever the pack held, so that other views can catch up with the new amounts.
void PettyWnd::SetAwardData(int id, const std::vector<RewardItem>& items,
                            const std::vector<RewardItem>& boxItems) {
    const auto* pack = FindRow<LimitedPackData>(id);
    // If the pack has no row, 0 is passed, which stands for no chest.
    ShowDelivery(items, boxItems, pack ? pack->packBoxId : 0);
    RaiseMoneyChanged();
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    SignalMgr::Raise<EGameEvent::OnBallLevelUp>();
}

// The cell can be dereferenced without a test, because PettyItem::OnThing passes the address of an
// existing cell's object.
void PettyWnd::OnDescClick(int boxId, Object* cell) { TellOfChest(boxId, *cell, *tipBubble); }

}

}
