// The popup with all gift bags that are on offer, a page for each. It grows out of the button in the lobby
// (GiftBagContent), and shrinks back into it.
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/shop/GiftBagCell.h"
#include "game/shop/PackagePurchase.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

namespace {

constexpr float kFlightSeconds = 0.3f; // of the window, from the lobby's button and back

// Shows what was in a bag that was paid with real money. No member, since the window may be gone by then.
void OnBought(const ShopPackage& bag, const PurchaseVerifyResponse& reply) {
    const int chest = ChestIn(bag.id);
    ShowDelivery(reply.rewardItems, reply.chestRewardItems, chest);
    if (chest != 0) SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
    RaiseMoneyChanged();
    if (auto bags = Module<GiftBagManager>::Instance()) bags->TakeOne(bag.uuid);
}

class GiftBagWnd final : public WindowBase {
public:
    static void FillSample() {
        constexpr std::int64_t kDay = 24 * 3600;
        GiftBagManager& bags = *Module<GiftBagManager>::Instance();
        bags.wasShown = true; // or this window would open by itself
        bags.SetNoviceBagData({{.uuid = "chests", .id = 44, .timeRemain = 3 * kDay, .buyCount = 1},
                               {.uuid = "challenger", .id = 45, .timeRemain = kDay - 600, .buyCount = 1},
                               {.uuid = "growth", .id = 46, .timeRemain = -1, .buyCount = 1},
                               {.uuid = "junior", .id = 47, .timeRemain = 2 * kDay, .buyCount = 1}});
    }
    static NewGiftBagParam Sample() { return {}; }

    void OnCreate() override { pages->changed.Connect(this, &GiftBagWnd::OnPage); }

private:
    void OnEnterBegin(const std::any& data) override {
        if (auto* opened = OpenedWith<NewGiftBagParam>(data)) mParam = *opened;
        ResetSheet();
        InitData();
        TurnTo(mParam.index);
        changed = SignalMgr::Subscribe<EGameEvent::GiftBagTimeRefesh>(this, &GiftBagWnd::OnBagsChanged);
    }
    void OnLeaveBegin() override { changed.Reset(); }
    void OnLeaveEnd() override {
        SignalMgr::Raise<EGameEvent::OnCloseGiftBag>(pages->Current());
        UIManager::Instance().OfferNext([](UIManager&) { CheckDisplayPackage(true); });
    }
    void ResetSheet();
    Task EnterAnim() override;
    Task LeaveAnim() override;

    void InitData();
    void TurnTo(std::ptrdiff_t page); // or the nearest one
    void OnBagsChanged();
    void OnPage(int page);
    void OnBuyClick(ShopPackage item);

    Part<Carousel> pages{this, "pages"};
    Part<> content{this, "pages/content"}, sheet{this, "sheet"}, dots{this, "dots"};
    Part<Text> txtPage{this, "page"};
    NewGiftBagParam mParam;
    std::vector<std::string> offered; // the uuids of all bags, as the pages were made
    struct Page {
        std::string uuid; // of its bag; one from a newer server has no page, and no button in the lobby
        Handle<GiftBagCell> cell;
    };
    std::vector<Page> shown;
    engine::Connection changed;
};
REGISTER_WINDOW(GiftBag, GiftBagWnd, Popup, "Popup/GiftBagWnd", "新手礼包界面")

// ---- pages

void GiftBagWnd::InitData() {
    DestroyChildren(*content);
    offered = Bags().OfferedIds();
    shown.clear();
    for (const GiftBagItem& bag : Bags().Offered()) {
        const auto* row = FindRow<GiftData>(bag.item.id);
        Object* cell = row ? Instantiate("Package/Bag/" + row->param, &*content) : nullptr;
        if (!cell) continue;
        GiftBagCell& view = cell->Need<GiftBagCell>();
        shown.push_back({bag.item.uuid, view});
        view.SetData(bag);
        view.BuyItem.Connect(this, &GiftBagWnd::OnBuyClick);
    }
}

void GiftBagWnd::TurnTo(std::ptrdiff_t page) {
    if (shown.empty()) return;
    pages->ChangeTo(int(std::clamp<std::ptrdiff_t>(page, 0, std::ssize(shown) - 1)), false);
    OnPage(pages->Current());
}

// The page that was seen stays, if its bag is still there.
void GiftBagWnd::OnBagsChanged() {
    const std::vector<std::string> now = Bags().OfferedIds();
    if (now.empty()) return Close();
    if (now == offered) return;
    const auto page = std::size_t(pages->Current());
    const std::string seen = page < shown.size() ? shown[page].uuid : "";
    InitData();
    const auto same = std::ranges::find(shown, seen, &Page::uuid);
    TurnTo(same == shown.end() ? std::ptrdiff_t(page) : same - shown.begin());
}

void GiftBagWnd::OnPage(int page) {
    if (shown.empty()) return;
    txtPage->SetText(Concat(page + 1, "/", shown.size()));
    dots->SetActive(shown.size() > 1);
    txtPage->Owner().SetActive(shown.size() > 1);
    for (const Page& each : shown) each.cell->HideBall(); // before another one takes the stage
    shown.at(std::size_t(page)).cell->Show();
}

// `this` is only used while the window is open. Unlike BuyPackage, purchases for real money aren't reported
// to statistics here.
void GiftBagWnd::OnBuyClick(ShopPackage item) {
    const auto* row = FindRow<GiftData>(item.id);
    if (!row) return;
    if (row->costType != CostType::CP)
        return BuyPackage(item, *row, [isOpen = ThisOpening(), this, uuid = item.uuid] {
            if (isOpen()) Close();
            if (auto bags = Module<GiftBagManager>::Instance()) bags->TakeOne(uuid);
        });
    const auto bought = [isOpen = ThisOpening(), this,
                         item](EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply) {
        if (!CheckPayment(code) || !reply) return;
        if (isOpen()) Close();
        OnBought(item, *reply);
    };
    IAPManager::Instance().PurchaseGiftBagCash(row->cost, item.uuid, bought);
}

// ---- coming and going

// Undoes what LeaveAnim has done. Pages only find their place on a sheet of its usual size.
void GiftBagWnd::ResetSheet() {
    Tween::KillAll(*sheet);
    sheet->SetLocalScale({1, 1, 1});
    sheet->rect->SetAnchoredPosition({});
}

Task GiftBagWnd::EnterAnim() {
    if (mParam.pos)
        Tween::Move(*sheet, mParam.pos->Owner().Position(), kFlightSeconds).SetFrom().SetEase(Ease::OutCubic);
    co_await WindowBase::EnterAnim();
}

Task GiftBagWnd::LeaveAnim() {
    Tween::KillAll(*sheet);
    if (mParam.pos) Tween::Move(*sheet, mParam.pos->Owner().Position(), kFlightSeconds);
    co_await Tween::Scale(*sheet, {0, 0, 1}, kFlightSeconds).Done();
}

}

}
