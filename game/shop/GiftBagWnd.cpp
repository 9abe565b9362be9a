// The offers that the lobby advertises, side by side. It grows out of the bag that was touched, and shrinks
// back.
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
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

// Shows its chest too. The bag leaves even if its window has closed meanwhile.
void OnBought(const ShopPackage& bag, const PurchaseVerifyResponse& reply) {
    const auto* row = FindRow<GiftData>(bag.id);
    const bool hasChest = row && row->toolType == EPackageToolType::Chest;
    ShowDelivery(reply.rewardItems, reply.chestRewardItems, hasChest ? row->toolId : 0);
    if (hasChest) SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
    SignalMgr::Raise<EGameEvent::CoinChanged>(false);
    SignalMgr::Raise<EGameEvent::CashChanged>(false);
    if (auto bags = Module<GiftBagManager>::Instance()) bags->TakeOne(bag.uuid);
}

class GiftBagWnd final : public WindowBase {
public:
    static void FillSample() {
        constexpr std::int64_t kDay = 24 * 3600;
        GiftBagManager& bags = *Module<GiftBagManager>::Instance();
        bags.wasShown = true; // else one would open by itself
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
        Tween::KillAll(*sheet); // it has shrunk to nothing: no page would find its place
        sheet->SetLocalScale({1, 1, 1});
        sheet->rect->SetAnchoredPosition({});
        shown.clear();
        InitData(mParam.index);
        changed = SignalMgr::Subscribe<EGameEvent::GiftBagTimeRefesh>(this, &GiftBagWnd::OnBagsChanged);
    }
    void OnLeaveBegin() override { changed.Reset(); }
    void OnLeaveEnd() override {
        SignalMgr::Raise<EGameEvent::OnCloseGiftBag>(pages->Current());
        UIManager::Instance().OfferNext([](UIManager&) { CheckDisplayPackage(true); });
    }
    Task EnterAnim() override;
    Task LeaveAnim() override;

    std::vector<GiftBagCell*> Cells() const { return content->AllInChildren<GiftBagCell>(false); }
    void InitData(int page);
    void OnBagsChanged();
    void OnPage(int page);
    void OnBuyClick(ShopPackage item);

    Part<Carousel> pages{this, "pages"};
    Part<> content{this, "pages/content"}, sheet{this, "sheet"}, dots{this, "dots"};
    Part<Text> txtPage{this, "page"};
    NewGiftBagParam mParam;
    std::vector<std::string> shown; // their packages
    engine::Connection changed;
};
REGISTER_WINDOW(GiftBag, GiftBagWnd, Popup, "Popup/GiftBagWnd", "新手礼包界面")

void GiftBagWnd::InitData(int page) {
    DestroyChildren(*content);
    shown.clear();
    for (const GiftBagItem& bag : Bags().Offered()) {
        const auto* row = FindRow<GiftData>(bag.item.id);
        Object* cell = row ? Instantiate("Package/Bag/" + row->param, &*content) : nullptr;
        if (!cell) continue;
        shown.push_back(bag.item.uuid);
        GiftBagCell& view = cell->Need<GiftBagCell>();
        view.SetData(bag);
        view.BuyItem.Connect(this, &GiftBagWnd::OnBuyClick);
    }
    if (shown.empty()) return;
    pages->ChangeTo(std::clamp(page, 0, int(shown.size()) - 1), false);
    OnPage(pages->Current());
}

// The page that was seen stays, if its bag is still there.
void GiftBagWnd::OnBagsChanged() {
    std::vector<std::string> now;
    for (const GiftBagItem& bag : Bags().Offered()) now.push_back(bag.item.uuid);
    if (now.empty()) return Close();
    if (now == shown) return;
    const int page = pages->Current();
    const auto same =
        std::size_t(page) < shown.size() ? std::ranges::find(now, shown[std::size_t(page)]) : now.end();
    InitData(same == now.end() ? page : int(same - now.begin()));
}

void GiftBagWnd::OnPage(int page) {
    txtPage->SetText(Concat(page + 1, "/", shown.size()));
    dots->SetActive(shown.size() > 1);
    txtPage->Owner().SetActive(shown.size() > 1);
    const auto cells = Cells();
    for (GiftBagCell* cell : cells) cell->HideBall(); // before another one takes the stage
    cells.at(std::size_t(page))->Show();
}

void GiftBagWnd::OnBuyClick(ShopPackage item) {
    const auto* row = FindRow<GiftData>(item.id);
    if (!row) return;
    if (row->costType != CostType::CP)
        return BuyPackage(item, *row, [isOpen = ThisOpening(), this, uuid = item.uuid] {
            if (isOpen()) Close();
            if (auto bags = Module<GiftBagManager>::Instance()) bags->TakeOne(uuid);
        });
    const auto* product = FindRow<IdentifierData>(row->cost);
    if (!product) return;
    const auto bought = [isOpen = ThisOpening(), this,
                         item](EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply) {
        if (!CheckPayment(code) || !reply) return;
        if (isOpen()) Close();
        OnBought(item, *reply);
    };
    IAPManager::Instance().PurchaseGiftBagCash(product->id, item.uuid, bought);
}

// ---- coming and going

Task GiftBagWnd::EnterAnim() {
    if (mParam.pos)
        Tween::Move(*sheet, mParam.pos->Owner().Position(), 0.3f).SetFrom().SetEase(Ease::OutCubic);
    co_await WindowBase::EnterAnim();
}

Task GiftBagWnd::LeaveAnim() {
    constexpr float kSeconds = 0.3f;
    Tween::KillAll(*sheet);
    if (mParam.pos) Tween::Move(*sheet, mParam.pos->Owner().Position(), kSeconds);
    co_await Tween::Scale(*sheet, {0, 0, 1}, kSeconds).Done();
}

}

}
