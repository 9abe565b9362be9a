// The shop. It has a page for each EShopPage: packages that are on offer for a time, chests, coins and cash,
// and materials. Where nobody can pay with real money (CanBeHad), no cash is sold, and the coins are on the
// first page.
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

std::string Amount(int cents) { return Format("{0:F2}", double(cents) / 100); }

// The cells of one layout, which are made as they are needed.
template <class Cell> struct OfferCells {
    const char* layout;
    std::vector<Handle<Cell>> cells = {};

    Cell& Show(std::size_t index, Object& list) { // one of them, or the next one
        if (index == cells.size()) cells.push_back(NeedNew(layout, list).template Need<Cell>());
        cells.at(index)->Owner().SetActive(true);
        return *cells[index];
    }
    void HideFrom(std::size_t index) { // until the shop has more offers again
        for (; index < cells.size(); index++) cells[index]->Owner().SetActive(false);
    }
};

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
    static EShopPage PageFor(const ShopWindowData* wanted, bool hasOpenedChest);
    // Whether the first page has anything to show: packages, or the coins.
    static bool HasOffers() { return !Shop().ShownPackages().empty() || !CanBeHad(CostType::CP); }

    void OnPage(int page);
    Object& Tab(EShopPage page) const { return *tabs->Owner().Children().at(std::size_t(page)); }
    void GoTo(EShopPage page) {
        tabs->Choose(int(page), false);
        pages->ChangeTo(int(page), false);
    }
    void GoToCurrency(CurrencyType currency);

    void RefreshView();
    void RefreshPackages();
    void RefreshChests();
    void PlaceCoins();
    void RefreshDots();
    void RefreshAllowance();

    void GuideToFreeChest();
    void FinishGuideChest();
    void AskForNews() { NetworkManager::GetShopInfo({}); } // at once, unlike AskAnew; OnGetShopInfo follows
    void OnOpened() { Bonus().CheckSyncSkyFallPackage(); }

    Part<TabBar> tabs{this, "pageTabs"};
    Part<PageView> pages{this, "pages"};
    Part<ScrollView> packages{this, "packages"}, chests{this, "chests"}, currencies{this, "currencies"},
        materials{this, "materials"};
    Part<> offers{this, "offers"}, cash{this, "cash"}, coinPacks{this, "coinPacks"}, coins{this, "coins"};
    Part<> allowance{this, "allowance"}; // what minors may still spend
    Part<engine::Text> allowanceLeft{this, "allowance/left"}, allowanceSpent{this, "allowance/spent"};
    // All cells live as long as the window.
    OfferCells<PackageGenerator> packageCells{"Cell/Package"};
    OfferCells<ShopBoxItem> randomChests{"Cell/ShopChest"},
        toldChests{"Cell/ShopChestContent"}; // whose contents are told
    std::vector<Handle<ShopCurrencyItemView>> currencyCells;
    std::vector<Handle<ShopMaterialItemView>> materialCells;
    enum class Guide { NotYet, Running, Over } guide{}; // to the free chest of new players
    Countdown untilNextQuestion;                        // to the server
    Subscriptions subscriptions;
};
REGISTER_WINDOW(Shop, ShopWindow, Page, "Shop", "商店界面")

void ShopWindow::FillSample() {
    constexpr std::int64_t kDay = 24 * 3600;
    ShopDataKeeper& shop = Shop();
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

// Coins, cash and materials are the same for everybody, as the tables say. What else is sold, the server
// tells.
void ShopWindow::OnCreate() {
    for (const ShopData& row : Tables().GetAllData<ShopData>()) {
        const bool isCoin = row.shopItemType == ShopItemType::Coins;
        if (isCoin || row.shopItemType == ShopItemType::Cash) {
            auto& cell = NeedNew("Cell/ShopCurrency", isCoin ? *coins : *cash).Need<ShopCurrencyItemView>();
            cell.SetData(row);
            currencyCells.push_back(cell);
        } else if (row.shopItemType == ShopItemType::Material) {
            auto& cell =
                NeedNew("Cell/ShopMaterial", materials->Content()->Owner()).Need<ShopMaterialItemView>();
            cell.SetData(row);
            materialCells.push_back(cell);
        }
    }
    pages->changing.Connect(this, &ShopWindow::OnPage);
}

// ---- coming and going

void ShopWindow::OnEnterBegin(const std::any& data) {
    shopState.entered = false; // pages that open by themselves haven't been seen
    const auto* wanted = OpenedWith<ShopWindowData>(data);
    for (auto& cell : materialCells) cell->Begin();
    RefreshView();
    const bool hasOpenedChest = std::exchange(shopState.openedChest, false);
    GoTo(PageFor(wanted, hasOpenedChest));
    if (wanted && wanted->page == EShopPage::Currency) GoToCurrency(wanted->currencyType);
    Listen();
    shopState.entered = true;
}

EShopPage ShopWindow::PageFor(const ShopWindowData* wanted, bool hasOpenedChest) {
    if (GuideManager::guidingChest || Player().guideChest) return EShopPage::Box;
    EShopPage page = hasOpenedChest ? EShopPage::Box : EShopPage::Package;
    if (wanted) page = wanted->page;
    return page == EShopPage::Package && !HasOffers() ? EShopPage::Box : page;
}

// Asks the server now and then what it sells, since chests come and go at midnight.
void ShopWindow::OnUpdate() {
    constexpr double kSecondsBetweenQuestions = 60;
    if (!untilNextQuestion.IsOver()) return;
    untilNextQuestion = Countdown(kSecondsBetweenQuestions);
    Shop().AskAnew();
}

void ShopWindow::Listen() {
    subscriptions.Clear();
    using enum EGameEvent;
    subscriptions.Add<RefreshShopInfo>(this, &ShopWindow::AskForNews);
    subscriptions.Add<OnGetShopInfo, ShopPackageChanged, BoxRefreshCount, ChangeLanguage>(
        this, &ShopWindow::RefreshView);
    subscriptions.Add<AntiRefreshPreice>(this, &ShopWindow::RefreshAllowance);
    subscriptions.Add<GoToShopCurrencyPage>(this, &ShopWindow::GoToCurrency);
    subscriptions.Add<GuideOpenFreeChest, OnClickGuideMask>(this, &ShopWindow::FinishGuideChest);
    subscriptions.Add<OnCloseOpenBox>(this, &ShopWindow::OnOpened);
}

void ShopWindow::OnLeaveBegin() {
    FinishGuideChest();
    subscriptions.Clear();
    shopState.entered = false;
}

// ---- pages

void ShopWindow::OnPage(int page) {
    constexpr int kQuestionAboutPrices = 9;
    const bool isLookedAt = shopState.entered; // else it has come by itself, while the window opens
    if (isLookedAt) Shop().MarkAllPackageViewed();
    RefreshView();
    if (isLookedAt && page == int(EShopPage::Currency)) OfferQuestion(kQuestionAboutPrices);
}

// Scrolls to where this currency is sold. Positions are heights: 0 is the end of a page, 1 its top.
void ShopWindow::GoToCurrency(CurrencyType currency) {
    if (!CanBeHad(CostType::CP)) {
        GoTo(EShopPage::Package);
        packages->Content()->Rebuild();
        return packages->SetPosition({0, 0}); // to the coins, whatever is wanted
    }
    constexpr float kCoins = 0.1f, kCash = 1;
    GoTo(EShopPage::Currency);
    currencies->Content()->Rebuild();
    currencies->SetPosition({0, currency == CurrencyType::Cash ? kCash : kCoins});
}

// ---- what is shown

void ShopWindow::RefreshView() {
    const bool isPageEmpty = pages->Current() == int(EShopPage::Package) && !HasOffers();
    if (isPageEmpty) return GoTo(EShopPage::Box); // OnPage then refreshes all
    RefreshPackages();
    RefreshChests();
    PlaceCoins();
    for (auto& cell : currencyCells) cell->RefreshView();
    for (auto& cell : materialCells) cell->RefreshView();
    RefreshDots();
    RefreshAllowance();
}

void ShopWindow::RefreshPackages() {
    std::size_t count = 0;
    for (const ShopPackage& package : Shop().ShownPackages()) {
        packageCells.Show(count, *offers).SetData(package);
        count++;
    }
    packageCells.HideFrom(count);
    offers->SetActive(count > 0);
    Tab(EShopPage::Package).SetActive(HasOffers());
}

void ShopWindow::RefreshChests() {
    std::size_t randomCount = 0, toldCount = 0;
    for (const ShopBox& state : Shop().shopBoxList()) {
        const auto* row = FindRow<ShopData>(state.id);
        const auto* box = row ? FindRow<BoxData>(row->itemId) : nullptr;
        if (!box) continue;
        const bool isRandom = box->type == BoxType::RandomBox;
        std::size_t& count = isRandom ? randomCount : toldCount;
        ShopBoxItem& cell = (isRandom ? randomChests : toldChests).Show(count, chests->Content()->Owner());
        cell.Owner().SetSiblingIndex(int(randomCount + toldCount));
        cell.SetData(*row);
        count++;
    }
    randomChests.HideFrom(randomCount);
    toldChests.HideFrom(toldCount);
}

void ShopWindow::PlaceCoins() {
    const bool isCashSold = CanBeHad(CostType::CP);
    Tab(EShopPage::Currency).SetActive(isCashSold);
    Object& page = (isCashSold ? currencies : packages)->Content()->Owner();
    if (coinPacks->Parent() != &page) coinPacks->SetParent(&page, false);
}

void ShopWindow::RefreshDots() {
    tabs->ShowCount(int(EShopPage::Package), Shop().UnviewedPackageCount());
    tabs->ShowCount(int(EShopPage::Box), RewardVideo::IsReady() ? Shop().WatchAdGetChestCount() : 0);
}

void ShopWindow::RefreshAllowance() {
    constexpr float kTopOfPages = 290, kTopBelowAllowance = 350;
    const auto& limits = AntiAddictionSdkManager::Instance();
    const bool isLimited = limits.HasLimit();
    allowance->SetActive(isLimited);
    pages->Owner().rect->SetOffsets({0, 0}, {0, isLimited ? -kTopBelowAllowance : -kTopOfPages});
    if (!isLimited) return;
    allowanceLeft->SetText(LocalizeKey::Format("shop_allowance_left", Amount(limits.QueryLeftAmountRs())));
    allowanceSpent->SetText(LocalizeKey::Format("shop_allowance_spent", Amount(limits.TotalConsumse)));
}

// ---- the free chest of new players

void ShopWindow::OnEnterEnd(const std::any&) {
    if (Player().guideChest && guide == Guide::NotYet) GuideToFreeChest();
}

// Points at the button that opens the chest. Opening it, or a touch beside it, ends the guide.
void ShopWindow::GuideToFreeChest() {
    guide = Guide::Running;
    GuideManager::StartGuideOpenChest();
    GAHelper::TutorialLog("fte_28");
    GoTo(EShopPage::Box);
    const auto& cells = randomChests.cells;
    const auto free = std::ranges::find_if(
        cells, [](auto& cell) { return cell->IsActive() && cell->GuideFreeOpenChest(); });
    if (free == cells.end()) {
        GameLog::LogError("Cannot get free open chest, abort toturial");
        return FinishGuideChest();
    }
    chests->SetPosition({0, 1});
    RectTransform* button = (*free)->GetGuideButtonPosition();
    GuideManager::GuideRect(button);
    GuideManager::SetGuidePop(EFrameType::Up, button, "guide_free_chest");
    chests->vertical = false;
}

void ShopWindow::FinishGuideChest() {
    if (guide != Guide::Running) return;
    guide = Guide::Over;
    GuideManager::FinishGuideOpenChest();
    GuideManager::SetGuidePopToggle(false);
    chests->vertical = true;
}

}
