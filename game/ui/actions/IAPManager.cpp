#include "game/ui/actions/IAPManager.h"

#include "common/records/ReportRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Text.h"
#include "game/api/PurchaseRoutes.h"
#include "game/api/ReportRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/core/providers/AdjustHelper.h"
#include "game/core/providers/StoreService.h"
#include "game/core/signal/Money.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameState.h"
#include "game/core/util/Find.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/FirebaseAnalyticsHelper.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/net/Session.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

constexpr const char* kTag = "IAP";

std::string NameOf(PurchaseType type) {
    constexpr const char* kNames[] = {"ShopPackage",  "Cash",         "Tournament", "Placard",
                                      "LimitGiftBag", "Subscription", "ClubBox",    "DailyChallenge"};
    return kNames[int(type)];
}

const IdentifierData* ById(int identifierId) {
    const auto* product = FindRow<IdentifierData>(identifierId);
    if (!product) GameLog::LogErrorFormat("Invalid identifier id {0}", identifierId);
    return product;
}

const IdentifierData* ByStoreId(const std::string& storeId) {
    const GameDataHub* hub = Module<GameDataHub>::Instance();
    return hub ? FindBy(hub->GetAllData<IdentifierData>(), storeId, &IdentifierData::cpAndroid) : nullptr;
}

// Servers number their players alike, and only the one that sold something delivers it.
std::string CurrentUser() {
    const UserInfoKeeper* player = Module<UserInfoKeeper>::Instance();
    return player && !player->userId.empty() ? Session::AccountMark() + player->userId : "";
}

}

void IAPManager::OnCreated() {
    StoreService::paid.Connect(this, &IAPManager::OnPaySuccess);
    StoreService::failed.Connect(this, &IAPManager::OnPayFailed);
    StoreService::finished.Connect(this, &IAPManager::OnFinished);
}

// ---- what is sold

void IAPManager::PurchaseShopPackage(const std::string& storeId, const std::string& packageUuid,
                                     Callback callback) {
    PayItem(ByStoreId(storeId), PurchaseType::ShopPackage, packageUuid, std::move(callback));
}
void IAPManager::PurchaseGiftBagCash(int identifierId, const std::string& packageUuid, Callback callback) {
    PayItem(ById(identifierId), PurchaseType::ShopPackage, packageUuid, std::move(callback));
}
void IAPManager::PurchaseShopCash(int shopId, Callback callback) {
    const auto* offer = FindRow<ShopData>(shopId);
    if (!offer) return GameLog::LogErrorFormat("Error shop data {0}", shopId);
    PayItem(ById(offer->cost), PurchaseType::Cash, std::to_string(shopId), std::move(callback));
}
void IAPManager::PurchaseTournamentEntry(const std::string& storeId, Callback callback) {
    PayItem(ByStoreId(storeId), PurchaseType::Tournament, "", std::move(callback));
}
void IAPManager::PurchaseTokenCash(int identifierId, Callback callback) {
    PayItem(ById(identifierId), PurchaseType::Placard, std::to_string(kSeasonPassProduct),
            std::move(callback));
}
void IAPManager::PurchaseLimitBagCash(int identifierId, int configId, Callback callback) {
    PayItem(ById(identifierId), PurchaseType::LimitGiftBag, std::to_string(configId), std::move(callback));
}
void IAPManager::PurchaseSubscription(int identifierId, ESubsriptionType tier, Callback callback) {
    constexpr const char* kNames[] = {"None", "Basic", "Premium", "Upgrade"};
    PayItem(ById(identifierId), PurchaseType::Subscription, kNames[int(tier)], std::move(callback));
}
void IAPManager::PurchaseClubBoxCash(int identifierId, Callback callback) {
    PayItem(ById(identifierId), PurchaseType::ClubBox, "club_box", std::move(callback), Minors::Free);
}
void IAPManager::PurchaseChallengeChance(int identifierId, const std::string& productId, Callback callback) {
    PayItem(ById(identifierId), PurchaseType::DailyChallenge, productId, std::move(callback), Minors::Free);
}

// ---- one purchase

void IAPManager::PayItem(const IdentifierData* product, PurchaseType type, const std::string& productId,
                         Callback callback, Minors minors) {
    if (!product || current) return;
    for (const CacheResult& paid : receipts.CacheOf(CurrentUser()))
        if (!paid.isAnswered && paid.purchaseType == type && paid.productId == productId)
            return PurchaseVerifiy(paid, std::move(callback)); // the player has paid already
    if (minors == Minors::Limited && !AntiAddictionSdkManager::Instance().IsCanPay(product->id)) return;
    StoreService& store = StoreService::Instance();
    if (!store.IsAvailable()) return UIManager::Instance().ShowTip(LocalizeKey::Get("not_available"), true);

    const IndentResult order{.identifier = product->cpAndroid,
                             .purchaseType = type,
                             .productId = productId,
                             .userId = CurrentUser()};
    NetworkManager::EventLog(LogEventType::BeginPurchase, Concat("PurchaseType:", NameOf(type), " ProductId:",
                                                                 productId, " skus:", order.identifier));
    orders.UnCachePurchaseResult(order); // of an earlier try
    orders.CachePurchaseResult(order);   // before anything is paid
    current = {order, std::move(callback), UIManager::Instance().ShowLoading(0)};
    constexpr double kPatience = 20; // of the game's time, which stands still behind a store's window
    patience = CallAfter(*this, kPatience, [this] { AskStore(); });
    store.Purchase(order.identifier, type == PurchaseType::Subscription);
}

// It has told nothing. What it knows of comes as if it had; anything later is delivered without its window.
void IAPManager::AskStore() {
    if (!current) return;
    StoreService::Instance().QueryPurchases([self = Handle(*this), order = current->order.identifier](bool) {
        if (!self || !self->current || self->current->order.identifier != order) return;
        self->current.reset();
        TipTerm("store_silent");
    });
}

// Several things may be sold as one product: the latest order is meant, of this player if there is one. Its
// record may be gone, with a device or in a restart. Most products are only ever one thing.
std::optional<IndentResult> IAPManager::OrderOf(const std::string& product) const {
    const IndentResult* latest = nullptr;
    for (const IndentResult& order : orders.GetAllCache())
        if (order.identifier == product &&
            (!latest || order.userId == CurrentUser() || latest->userId != CurrentUser()))
            latest = &order;
    if (latest) return *latest;
    const IdentifierData* row = ByStoreId(product);
    if (!row || CurrentUser().empty()) return {};
    const auto order = [&](PurchaseType type, const std::string& productId) {
        return IndentResult{
            .identifier = product, .purchaseType = type, .productId = productId, .userId = CurrentUser()};
    };
    if (row->IsSubscription()) return order(PurchaseType::Subscription, "");
    for (const auto& [id, type] : {std::pair(kChallengeTriesProduct, PurchaseType::DailyChallenge),
                                   {kSeasonPassProduct, PurchaseType::Placard},
                                   {kClubChestProduct, PurchaseType::ClubBox}})
        if (row->id == id) return order(type, "");
    for (const ShopData& offer : Module<GameDataHub>::Instance()->GetAllData<ShopData>())
        if (offer.costType == CostType::CP && offer.cost == row->id)
            return order(PurchaseType::Cash, std::to_string(offer.id));
    return {};
}

const CacheResult* IAPManager::ReceiptOf(const std::string& orderId) const {
    return FindBy(receipts.GetAllCache(), orderId, &CacheResult::transactionId);
}

void IAPManager::Change(const CacheResult& paid, bool CacheResult::* what, bool to) {
    CacheResult changed = paid;
    changed.*what = to;
    if (changed.isAnswered && !changed.isOpen)
        receipts.UnCachePurchaseResult(paid);
    else
        receipts.Replace(paid, changed);
}

void IAPManager::OnFinished(const std::string& orderId) {
    if (const CacheResult* paid = ReceiptOf(orderId)) Change(CacheResult(*paid), &CacheResult::isOpen, false);
}

void IAPManager::OnPaySuccess(const StorePurchase& purchase) {
    told.insert(purchase.orderId);
    if (ReceiptOf(purchase.orderId)) { // whatever has been ordered since is another purchase
        if (!asked[purchase.orderId].order) StoreService::Instance().Finish(purchase);
        return;
    }
    const bool isCurrent = current && current->order.identifier == purchase.productId;
    const std::optional<IndentResult> order = isCurrent ? current->order : OrderOf(purchase.productId);
    // The store keeps it open, and tells of it again.
    if (!order) return GameLog::LogErrorFormat("Nobody has ordered {0}", purchase.productId);

    const CacheResult receipt{.skus = purchase.productId,
                              .receipt = ReplaceAll(purchase.receipt, "+", "("),
                              .transactionId = purchase.orderId,
                              .purchaseType = order->purchaseType,
                              .productId = order->productId,
                              .userId = order->userId,
                              .isOpen = true};
    if (receipts.CachePurchaseResult(receipt)) {
        orders.UnCachePurchaseResult(*order);
        StoreService::Instance().Finish(purchase);
    } else {
        asked[purchase.orderId].order = order; // the store tells of it again until it is delivered
    }
    FirebaseAnalyticsHelper::OnPay(ByStoreId(purchase.productId));
    Callback callback;
    if (isCurrent) {
        callback = std::move(current->callback);
        current.reset();
        patience.Stop();
    }
    if (receipt.userId == CurrentUser()) PurchaseVerifiy(receipt, std::move(callback));
}

void IAPManager::OnPayFailed(const std::string& product, int code) {
    if (!current || current->order.identifier != product) return;
    const IndentResult order = std::exchange(current, {})->order;
    patience.Stop();
    orders.UnCachePurchaseResult(order);
    NetworkManager::EventLog(LogEventType::PurchaseFail,
                             Concat("PurchaseType:", NameOf(order.purchaseType), " Product:", order.productId,
                                    " skus:", product, " result:", code));
}

void IAPManager::PurchaseVerifiy(const CacheResult& paid, Callback callback) {
    GameLog::Log(kTag, "_productId:", paid.productId, "_skus:", paid.skus);
    auto answer = [self = Handle(*this), order = paid.transactionId, callback](EErrorCode code,
                                                                               const auto& reply, auto&) {
        if (self) self->OnAnswered(order, code, !callback);
        if (callback) callback(code, reply);
    };
    Asked& before = asked[paid.transactionId];
    if (!before.number) before.number = Session::NewNumber();
    if (before.request) before.request->Abort(); // the same answer comes to this one
    IRequest* request = NetworkManager::PurchaseVerify(paid.skus, paid.receipt, paid.transactionId,
                                                       paid.purchaseType, paid.productId, answer);
    if (!request) return;
    request->SetNumber(before.number);
    before.request = Handle(*request);
    if (callback) UIManager::Instance().WaitNetmessageLoading(request);
}

void IAPManager::OnAnswered(const std::string& orderId, EErrorCode code, bool isLate) {
    const bool isDelivered = code == EErrorCode::None;
    const bool isOver =
        isDelivered || code == EErrorCode::OrderAlreadyVerified || code == EErrorCode::OrderVerifyFailed;
    asked[orderId].isRefused = code == EErrorCode::ProductNotFound;
    if (!isOver) AskServerAgain();
    const CacheResult* found = ReceiptOf(orderId);
    if (!found) return;
    const CacheResult paid = *found;
    if (isOver) {
        Change(paid, &CacheResult::isAnswered, true);
        if (const auto order = asked.extract(orderId).mapped().order) {
            orders.UnCachePurchaseResult(*order);
            StoreService::Instance().Finish({paid.skus, orderId, paid.receipt});
        }
    }
    if (isDelivered) OnDelivered(paid.skus);
    if (!isLate) return;
    RaiseMoneyChanged();
    if (!isDelivered) return;
    UIManager::Instance().ShowTip(LocalizeKey::Get("token_purchase_success"), true);
    if (paid.purchaseType != PurchaseType::ShopPackage) return;
    Bags().TakeOne(paid.productId);
    NetworkManager::GetShopInfo({}); // it is sold
}

void IAPManager::OnDelivered(const std::string& product) {
    const IdentifierData* row = ByStoreId(product);
    const auto price = row ? ParseNumber<float>(row->price) : std::nullopt;
    if (price) AdjustHelper::OnPurchase(*price);
    auto& limits = AntiAddictionSdkManager::Instance();
    if (row && limits.HasLimit()) limits.SubmitPayAmountRs(int(GameUtil::GetCpPriceValue(row->id)));
    SignalMgr::Raise<EGameEvent::AntiRefreshPreice>();
}

// ---- after a sign-in

void IAPManager::FinishPurchases() {
    current.reset(); // its window is gone
    patience.Stop();
    for (const CacheResult& receipt : receipts.CacheOf(CurrentUser()))
        if (!receipt.isAnswered) PurchaseVerifiy(receipt, {});
    told.clear();
    StoreService::Instance().QueryPurchases([self = Handle(*this)](bool isComplete) {
        if (!self || !isComplete) return;
        for (const CacheResult& paid : std::vector(self->receipts.GetAllCache()))
            if (!self->told.contains(paid.transactionId)) self->OnFinished(paid.transactionId);
        const auto subscriptions = PerttyManager::GetGoogleSubscriptionReceiptList();
        if (!subscriptions.empty()) // they may have been renewed since
            NetworkManager::SubscriptionQueryRequest("", subscriptions, false, {});
    });
}

void IAPManager::AskServerAgain() {
    constexpr double kPause = 15;
    again.Stop();
    again = CallAfter(*this, kPause, [this] {
        if (IsInMatch()) return AskServerAgain();
        for (const CacheResult& receipt : receipts.CacheOf(CurrentUser())) {
            const Asked& before = asked[receipt.transactionId];
            if (!receipt.isAnswered && !before.request && !before.isRefused) PurchaseVerifiy(receipt, {});
        }
    });
}

}
