// What can be bought: offers that end some time, chests, coins and cash, materials.
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "game/api/ShopRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/GAHelper.h"
#include "game/shop/PackageGenerator.h"
#include "game/shop/ShopChestItems.h"
#include "game/shop/ShopGoodsItems.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/PageView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/guide/Guide.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {

constexpr int kQuestion = 9;

std::string Amount(int cents) { return Format("{0:F2}", double(cents) / 100); }

}

class ShopWindow final : public WindowBase {
public:
    static void FillSample();
    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnEnterEnd(const std::any& data) override;
    void OnLeaveBegin() override;
    void Listen();
    EShopPage PageFor(const ShopWindowData* wanted);
    static bool HasOffers() { return !Shop().ShownPackages().empty() || !CanBeHad(CostType::CP); }

    void OnPage(int page);
    void GoTo(EShopPage page) {
        tabs->Choose(int(page), false);
        pages->ChangeTo(int(page), false);
    }
    void GoToCurrency(CurrencyType currency);

    void RefreshView();
    void OnMoneyChanged(bool) { RefreshView(); } // some prices are beyond the purse
    void PlaceCoins();
    void RefreshPackages();
    void RefreshChests();
    ShopBoxItem& TakeChest(const BoxData& box, std::set<ShopBoxItem*>& used);
    void RefreshDots();
    void RefreshAllowance();

    void FinishGuideChest();
    void AskForNews() { NetworkManager::GetShopInfo({}); }
    void OnOpened() { Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage(); }

    Part<TabBar> tabs{this, "pageTabs"};
    Part<PageView> pages{this, "pages"};
    Part<ScrollView> packages{this, "packages"}, chests{this, "chests"}, currencies{this, "currencies"},
        materials{this, "materials"};
    Part<> offers{this, "offers"}, cash{this, "cash"}, coinPacks{this, "coinPacks"}, coins{this, "coins"},
        allowance{this, "allowance"};
    Part<engine::Text> allowanceLeft{this, "allowance/left"}, allowanceSpent{this, "allowance/spent"};
    std::vector<Handle<ShopBoxItem>> chestCells; // some of them unused
    std::vector<Handle<ShopCurrencyItemView>> currencyCells;
    std::vector<Handle<ShopMaterialItemView>> materialCells;
    bool guided = false, isGuiding = false;
    Countdown shelfKept; // until it is asked for again: chests begin and end at midnight
    Subscriptions subscriptions;
};
void ShopWindow::FillSample() {
    constexpr std::int64_t kDay = 24 * 3600;
    ShopDataKeeper& shop = *Module<ShopDataKeeper>::Instance();
    shop.StoreShopData(
        {.packageInfo = {{.uuid = "sunset", .id = 9, .timeRemain = 3 * kDay + 4 * 3600, .isShopShow = true},
                         {.uuid = "ball", .id = 3, .timeRemain = 2 * kDay + 11 * 3600, .isShopShow = true},
                         {.uuid = "chest", .id = 6, .timeRemain = kDay - 3000, .isShopShow = true},
                         {.uuid = "pins", .id = 4, .timeRemain = kDay / 2, .isShopShow = true},
                         {.uuid = "shards", .id = 7, .timeRemain = 4 * kDay, .isShopShow = true},
                         {.uuid = "material", .id = 5, .timeRemain = 3 * 3600, .isShopShow = true},
                         {.uuid = "coins", .id = 1, .timeRemain = 2 * kDay, .isShopShow = true}},
         .boxInfo = {{.id = 15, .remainCount = 3},
                     {.id = 11},
                     {.id = 20, .remainTime = kDay + 6 * 3600},
                     {.id = 13},
                     {.id = 12}}});
    for (const ShopPackage& package : shop.shopPackageList) shop.MarkPackageChecked(package.uuid);
}

REGISTER_WINDOW(Shop, ShopWindow, Page, "Shop", "商店界面")

void ShopWindow::OnCreate() {
    const auto make = [](const char* cell, Object& list) -> Object& { return *Instantiate(cell, &list); };
    for (const ShopData& row : Module<GameDataHub>::Instance()->GetAllData<ShopData>()) {
        const bool isCoin = row.shopItemType == ShopItemType::Coins;
        if (isCoin || row.shopItemType == ShopItemType::Cash) {
            auto& cell = make("Cell/ShopCurrency", isCoin ? *coins : *cash).Need<ShopCurrencyItemView>();
            cell.SetData(row);
            currencyCells.push_back(cell);
        } else if (row.shopItemType == ShopItemType::Material) {
            auto& cell =
                make("Cell/ShopMaterial", materials->Content()->Owner()).Need<ShopMaterialItemView>();
            cell.SetData(row);
            materialCells.push_back(cell);
        }
    }
    pages->changing.Connect(this, &ShopWindow::OnPage);
}

// ---- coming and going

void ShopWindow::OnEnterBegin(const std::any& data) {
    ShopState::entered = false; // pages that open by themselves haven't been seen
    const auto* wanted = OpenedWith<ShopWindowData>(data);
    for (auto& cell : materialCells) cell->Begin();
    RefreshView();
    GoTo(PageFor(wanted));
    if (wanted && wanted->page == EShopPage::Currency) GoToCurrency(wanted->currencyType);
    Listen();
    ShopState::entered = true;
}

void ShopWindow::OnUpdate() {
    constexpr double kShelfKept = 60; // seconds
    if (!shelfKept.IsOver()) return;
    shelfKept = Countdown(kShelfKept);
    Shop().AskAnew();
}

EShopPage ShopWindow::PageFor(const ShopWindowData* wanted) {
    const bool openedChest = std::exchange(ShopState::openedChest, false);
    if (GuideManager::guidingChest || Player().guideChest) return EShopPage::Box;
    const EShopPage page = wanted ? wanted->page : openedChest ? EShopPage::Box : EShopPage::Package;
    return page == EShopPage::Package && !HasOffers() ? EShopPage::Box : page;
}

void ShopWindow::Listen() {
    subscriptions.Clear();
    subscriptions.Add<EGameEvent::RefreshShopInfo>(this, &ShopWindow::AskForNews);
    subscriptions.Add<EGameEvent::OnGetShopInfo>(this, &ShopWindow::RefreshView);
    subscriptions.Add<EGameEvent::ShopPackageChanged>(this, &ShopWindow::RefreshView);
    subscriptions.Add<EGameEvent::BoxRefreshCount>(this, &ShopWindow::RefreshView);
    subscriptions.Add<EGameEvent::ChangeLanguage>(this, &ShopWindow::RefreshView);
    subscriptions.Add<EGameEvent::CoinChanged>(this, &ShopWindow::OnMoneyChanged);
    subscriptions.Add<EGameEvent::CashChanged>(this, &ShopWindow::OnMoneyChanged);
    subscriptions.Add<EGameEvent::AntiRefreshPreice>(this, &ShopWindow::RefreshAllowance);
    subscriptions.Add<EGameEvent::GoToShopCurrencyPage>(this, &ShopWindow::GoToCurrency);
    subscriptions.Add<EGameEvent::GuideOpenFreeChest>(this, &ShopWindow::FinishGuideChest);
    subscriptions.Add<EGameEvent::OnClickGuideMask>(this, &ShopWindow::FinishGuideChest);
    subscriptions.Add<EGameEvent::OnCloseOpenBox>(this, &ShopWindow::OnOpened);
}

void ShopWindow::OnLeaveBegin() {
    FinishGuideChest();
    subscriptions.Clear();
    ShopState::entered = false;
}

// ---- pages

void ShopWindow::OnPage(int page) {
    if (ShopState::entered) Shop().MarkAllPackageViewed();
    RefreshView();
    if (page == int(EShopPage::Currency) && ShopState::entered) OfferQuestion(kQuestion);
}

void ShopWindow::GoToCurrency(CurrencyType currency) {
    constexpr float kCoins = 0.1f, kCash = 1;
    if (!CanBeHad(CostType::CP)) {
        GoTo(EShopPage::Package);
        packages->Content()->Rebuild();
        return packages->SetPosition({0, 0});
    }
    GoTo(EShopPage::Currency);
    currencies->Content()->Rebuild();
    currencies->SetPosition({0, currency == CurrencyType::Cash ? kCash : kCoins});
}

// ---- what is shown

void ShopWindow::RefreshView() {
    RefreshPackages();
    RefreshChests();
    PlaceCoins();
    for (auto& cell : currencyCells) cell->RefreshView();
    for (auto& cell : materialCells) cell->RefreshView();
    RefreshDots();
    RefreshAllowance();
}

void ShopWindow::RefreshAllowance() {
    constexpr float kPagesBelow = 290, kWithAllowance = 350;
    const auto& limits = AntiAddictionSdkManager::Instance();
    const bool isLimited = limits.HasLimit();
    allowance->SetActive(isLimited);
    pages->Owner().rect->SetOffsets({0, 0}, {0, isLimited ? -kWithAllowance : -kPagesBelow});
    if (!isLimited) return;
    allowanceLeft->SetText(LocalizeKey::Format("shop_allowance_left", Amount(limits.QueryLeftAmountRs())));
    allowanceSpent->SetText(LocalizeKey::Format("shop_allowance_spent", Amount(limits.TotalConsumse)));
}

// Where no cash is sold, they are on the page of the offers, and have none of their own.
void ShopWindow::PlaceCoins() {
    const bool isCashSold = CanBeHad(CostType::CP);
    tabs->Owner().Children()[std::size_t(EShopPage::Currency)]->SetActive(isCashSold);
    Object& page = (isCashSold ? currencies : packages)->Content()->Owner();
    if (coinPacks->Parent() != &page) coinPacks->SetParent(&page, false);
}

void ShopWindow::RefreshPackages() {
    Object& list = *offers;
    std::size_t seen = 0;
    for (const ShopPackage& package : Shop().ShownPackages()) {
        Object& cell =
            seen < list.Children().size() ? *list.Children()[seen] : *Instantiate("Cell/Package", &list);
        cell.SetActive(true);
        cell.Need<PackageGenerator>().SetData(package);
        seen++;
    }
    offers->SetActive(seen > 0);
    tabs->Owner().Children()[std::size_t(EShopPage::Package)]->SetActive(HasOffers());
    if (!HasOffers() && pages->Current() == int(EShopPage::Package)) GoTo(EShopPage::Box);
    for (; seen < list.Children().size(); seen++) list.Children()[seen]->SetActive(false);
}

void ShopWindow::RefreshChests() {
    std::set<ShopBoxItem*> used;
    for (const ShopBox& state : Shop().shopBoxList()) {
        const auto* row = FindRow<ShopData>(state.id);
        const auto* box = row ? FindRow<BoxData>(row->itemId) : nullptr;
        if (!box) continue;
        ShopBoxItem& cell = TakeChest(*box, used);
        cell.Owner().SetActive(true);
        cell.Owner().SetSiblingIndex(int(used.size()) - 1);
        cell.SetData(*row);
    }
    for (auto& cell : chestCells)
        if (!used.contains(cell.Get())) cell->Owner().SetActive(false);
}

ShopBoxItem& ShopWindow::TakeChest(const BoxData& box, std::set<ShopBoxItem*>& used) {
    const bool isRandom = box.type == BoxType::RandomBox;
    for (auto& cell : chestCells)
        if ((cell->GetBoxType() == BoxType::RandomBox) == isRandom && used.insert(cell.Get()).second)
            return *cell;
    Object& made =
        *Instantiate(isRandom ? "Cell/ShopChest" : "Cell/ShopChestContent", &chests->Content()->Owner());
    ShopBoxItem& cell = made.Need<ShopBoxItem>();
    chestCells.push_back(cell);
    used.insert(&cell);
    return cell;
}

void ShopWindow::RefreshDots() {
    const auto show = [this](EShopPage page, int number) {
        number > 0 ? tabs->ShowDot(int(page), number) : tabs->HideDot(int(page));
    };
    show(EShopPage::Package, Shop().UnviewedPackageCount());
    show(EShopPage::Box, RewardVideo::IsReady() ? Shop().WatchAdGetChestCount() : 0);
}

// ---- the free chest of new players

void ShopWindow::OnEnterEnd(const std::any&) {
    if (!Player().guideChest || std::exchange(guided, true)) return;
    isGuiding = true;
    GuideManager::StartGuideOpenChest();
    GAHelper::TutorialLog("fte_28");
    GoTo(EShopPage::Box);
    const auto free = std::ranges::find_if(
        chestCells, [](auto& cell) { return cell->IsActive() && cell->GuideFreeOpenChest(); });
    if (free == chestCells.end()) {
        GameLog::LogError("Cannot get free open chest, abort toturial");
        return FinishGuideChest();
    }
    chests->SetPosition({0, 1});
    RectTransform* button = (*free)->GetGuideButtonPosition();
    GuideManager::GuideRect(button); // all that has a price goes dark
    GuideManager::SetGuidePop(EFrameType::Up, button, "guide_free_chest");
    chests->vertical = false;
}

void ShopWindow::FinishGuideChest() {
    if (!std::exchange(isGuiding, false)) return;
    GuideManager::FinishGuideOpenChest();
    GuideManager::SetGuidePopToggle(false);
    chests->vertical = true;
}

}
