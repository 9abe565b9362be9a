#include "game/ui/actions/IAPManager.h"

#include "common/Find.h"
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
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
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
    static_assert(std::size(kNames) == std::size_t(PurchaseType::DailyChallenge) + 1);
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

// What a product is, if it is only ever sold as one thing.
std::optional<IndentResult> OrderByTables(const std::string& product) {
    constexpr struct {
        int product;
        PurchaseType type;
    } kOnlyUses[] = {{kChallengeTriesProduct, PurchaseType::DailyChallenge},
                     {kSeasonPassProduct, PurchaseType::Placard},
                     {kClubChestProduct, PurchaseType::ClubBox}};
    const IdentifierData* row = ByStoreId(product);
    if (!row || GameUtil::CurrentAccount().empty()) return {};
    const auto order = [&](PurchaseType type, const std::string& productId) {
        return IndentResult{.identifier = product,
                            .purchaseType = type,
                            .productId = productId,
                            .userId = GameUtil::CurrentAccount()};
    };
    if (row->IsSubscription()) return order(PurchaseType::Subscription, "");
    for (const auto& use : kOnlyUses)
        if (row->id == use.product) return order(use.type, "");
    for (const ShopData& offer : Module<GameDataHub>::Instance()->GetAllData<ShopData>())
        if (offer.costType == CostType::CP && offer.cost == row->id)
            return order(PurchaseType::Cash, std::to_string(offer.id));
    return {};
}

CacheResult ReceiptOf(const StorePurchase& purchase, const IndentResult& order) {
    return {.skus = purchase.productId,
            .receipt = ReplaceAll(purchase.receipt, "+", "("), // as the server wants it
            .transactionId = purchase.orderId,
            .purchaseType = order.purchaseType,
            .productId = order.productId,
            .userId = order.userId,
            .isOpen = true};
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
    static_assert(std::size(kNames) == std::size_t(ESubsriptionType::Upgrade) + 1);
    PayItem(ById(identifierId), PurchaseType::Subscription, kNames[int(tier)], std::move(callback));
}
void IAPManager::PurchaseClubBoxCash(int identifierId, Callback callback) {
    PayItem(ById(identifierId), PurchaseType::ClubBox, "club_box", std::move(callback), Minors::Free);
}
void IAPManager::PurchaseChallengeChance(int identifierId, const std::string& productId, Callback callback) {
    PayItem(ById(identifierId), PurchaseType::DailyChallenge, productId, std::move(callback), Minors::Free);
}

// ---- the store charges the player

void IAPManager::PayItem(const IdentifierData* product, PurchaseType type, const std::string& productId,
                         Callback callback, Minors minors) {
    if (!product || current) return;
    const std::optional<CacheResult> paid = FindUndelivered(type, productId);
    if (paid) return PurchaseVerifiy(*paid, std::move(callback)); // nobody pays a second time for it
    if (minors == Minors::Limited && !AntiAddictionSdkManager::Instance().IsCanPay(product->id)) return;
    if (!StoreService::Instance().IsAvailable())
        return UIManager::Instance().ShowTip(LocalizeKey::Get("not_available"), true);
    PlaceOrder({.identifier = product->cpAndroid,
                .purchaseType = type,
                .productId = productId,
                .userId = GameUtil::CurrentAccount()},
               std::move(callback));
}

void IAPManager::PlaceOrder(const IndentResult& order, Callback callback) {
    constexpr double kStorePatience = 20; // seconds of game time, which stands still behind a store's window
    const PurchaseType type = order.purchaseType;
    NetworkManager::EventLog(
        LogEventType::BeginPurchase,
        Concat("PurchaseType:", NameOf(type), " ProductId:", order.productId, " skus:", order.identifier));
    orders.UnCachePurchaseResult(order); // of an earlier try
    orders.CachePurchaseResult(order);   // before anything is paid
    current = {order, std::move(callback), UIManager::Instance().ShowLoading(0)};
    storeTimeout = CallAfter(*this, kStorePatience, [this] { AskSilentStore(); });
    StoreService::Instance().Purchase(order.identifier, type == PurchaseType::Subscription);
}

// Asked for all purchases, a silent store tells of this one too if it was paid: `current` is over before the
// answer ends. If not, the player goes on. What is paid later is delivered without word to this window.
void IAPManager::AskSilentStore() {
    if (!current) return;
    const std::string product = current->order.identifier;
    StoreService::Instance().QueryPurchases([self = Handle(*this), product](bool) {
        if (!self || !self->current || self->current->order.identifier != product) return;
        self->EndCurrent();
        TipTerm("store_silent");
    });
}

void IAPManager::EndCurrent() {
    current.reset();
    storeTimeout.Stop();
}

void IAPManager::OnPaySuccess(const StorePurchase& purchase) {
    openAtStore.insert(purchase.orderId);
    // The store repeats itself: whatever was ordered since is another purchase.
    if (FindReceipt(purchase.orderId)) {
        const bool isReceiptSaved = !ordersInPlace.contains(purchase.orderId);
        if (isReceiptSaved) StoreService::Instance().Finish(purchase);
        return;
    }
    const bool isCurrent = current && current->order.identifier == purchase.productId;
    const std::optional<IndentResult> order = isCurrent ? current->order : FindOrder(purchase.productId);
    // The store keeps it open, and tells of it again.
    if (!order) return GameLog::LogErrorFormat("Nobody has ordered {0}", purchase.productId);

    const CacheResult receipt = ReceiptOf(purchase, *order);
    KeepReceipt(purchase, receipt, *order);
    FirebaseAnalyticsHelper::OnPay(ByStoreId(purchase.productId));

    Callback callback;
    if (isCurrent) {
        callback = std::move(current->callback);
        EndCurrent();
    }
    if (receipt.userId == GameUtil::CurrentAccount()) PurchaseVerifiy(receipt, std::move(callback));
}

void IAPManager::KeepReceipt(const StorePurchase& purchase, const CacheResult& receipt,
                             const IndentResult& order) {
    const bool isSaved = receipts.CachePurchaseResult(receipt);
    if (!isSaved) {
        ordersInPlace[purchase.orderId] = order;
        return;
    }
    orders.UnCachePurchaseResult(order);
    StoreService::Instance().Finish(purchase);
}

void IAPManager::OnPayFailed(const std::string& product, int code) {
    if (!current || current->order.identifier != product) return;
    const IndentResult order = current->order;
    EndCurrent();
    orders.UnCachePurchaseResult(order);
    NetworkManager::EventLog(LogEventType::PurchaseFail,
                             Concat("PurchaseType:", NameOf(order.purchaseType), " Product:", order.productId,
                                    " skus:", product, " result:", code));
}

void IAPManager::OnFinished(const std::string& orderId) {
    const std::optional<CacheResult> paid = FindReceipt(orderId);
    if (!paid) return;
    CacheResult finished = *paid;
    finished.isOpen = false;
    ReplaceReceipt(*paid, finished);
}

// Several things may be sold as one product: the latest order is meant, of this player if there is one. It
// may be gone, with a device or in a restart.
std::optional<IndentResult> IAPManager::FindOrder(const std::string& product) const {
    const IndentResult *own = nullptr, *ofOthers = nullptr;
    for (const IndentResult& order : orders.GetAllCache()) {
        if (order.identifier != product) continue;
        if (order.userId == GameUtil::CurrentAccount())
            own = &order;
        else
            ofOthers = &order;
    }
    if (own) return *own;
    if (ofOthers) return *ofOthers;
    return OrderByTables(product);
}

// ---- the server delivers

void IAPManager::PurchaseVerifiy(const CacheResult& paid, Callback callback) {
    GameLog::Log(kTag, "_productId:", paid.productId, "_skus:", paid.skus);
    auto answer = [self = Handle(*this), order = paid.transactionId, callback](EErrorCode code,
                                                                               const auto& reply, auto&) {
        if (self) self->OnAnswered(order, code, bool(callback));
        if (callback) callback(code, reply);
    };
    Delivery& delivery = deliveries[paid.transactionId]; // stays, as answers come later
    if (!delivery.number) delivery.number = Session::NewNumber();
    if (delivery.request) delivery.request->Abort(); // the same answer comes to this one
    IRequest* request = NetworkManager::PurchaseVerify(paid.skus, paid.receipt, paid.transactionId,
                                                       paid.purchaseType, paid.productId, answer);
    if (!request) return;
    request->SetNumber(delivery.number);
    delivery.request = Handle(*request);
    if (callback) UIManager::Instance().WaitNetmessageLoading(request);
}

void IAPManager::OnAnswered(const std::string& orderId, EErrorCode code, bool isAwaited) {
    const bool isDelivered = code == EErrorCode::None;
    const bool isOver =
        isDelivered || code == EErrorCode::OrderAlreadyVerified || code == EErrorCode::OrderVerifyFailed;
    deliveries[orderId].isRefused = code == EErrorCode::ProductNotFound;
    if (!isOver) AskServerAgain();

    const std::optional<CacheResult> paid = FindReceipt(orderId);
    if (!paid) return;
    if (isOver) CloseDelivery(*paid);
    if (isDelivered) ReportDelivery(paid->skus);
    if (isAwaited) return; // the window that waits shows the rest
    RaiseMoneyChanged();
    if (isDelivered) ShowLateDelivery(*paid);
}

void IAPManager::CloseDelivery(const CacheResult& paid) {
    CacheResult answered = paid;
    answered.isAnswered = true;
    ReplaceReceipt(paid, answered);

    deliveries.erase(paid.transactionId);
    const auto order = ordersInPlace.extract(paid.transactionId);
    if (order.empty()) return;
    orders.UnCachePurchaseResult(order.mapped());
    StoreService::Instance().Finish(
        {.productId = paid.skus, .orderId = paid.transactionId, .receipt = paid.receipt});
}

void IAPManager::ReportDelivery(const std::string& product) {
    const IdentifierData* row = ByStoreId(product);
    const auto price = row ? ParseNumber<float>(row->price) : std::nullopt;
    if (price) AdjustHelper::OnPurchase(*price);
    auto& limits = AntiAddictionSdkManager::Instance();
    if (row && limits.HasLimit()) limits.SubmitPayAmountRs(int(GameUtil::GetCpPriceValue(row->id)));
    SignalMgr::Raise<EGameEvent::AntiRefreshPreice>();
}

void IAPManager::ShowLateDelivery(const CacheResult& paid) {
    UIManager::Instance().ShowTip(LocalizeKey::Get("token_purchase_success"), true);
    if (paid.purchaseType != PurchaseType::ShopPackage) return;
    Bags().TakeOne(paid.productId);
    NetworkManager::GetShopInfo({}); // it is sold
}

void IAPManager::AskServerAgain() {
    constexpr double kPause = 15; // seconds
    nextTry.Stop();
    nextTry = CallAfter(*this, kPause, [this] {
        if (IsInMatch()) return AskServerAgain();
        for (const CacheResult& paid : receipts.CacheOf(GameUtil::CurrentAccount())) {
            const Delivery& delivery = deliveries[paid.transactionId];
            if (!paid.isAnswered && !delivery.request && !delivery.isRefused) PurchaseVerifiy(paid, {});
        }
    });
}

// ---- after a sign-in

void IAPManager::FinishPurchases() {
    EndCurrent(); // its window is gone
    for (const CacheResult& paid : receipts.CacheOf(GameUtil::CurrentAccount()))
        if (!paid.isAnswered) PurchaseVerifiy(paid, {});

    openAtStore.clear();
    StoreService::Instance().QueryPurchases([self = Handle(*this)](bool isComplete) {
        if (!self || !isComplete) return;
        const std::vector<CacheResult> all = self->receipts.GetAllCache(); // OnFinished takes some out
        for (const CacheResult& paid : all)
            if (!self->openAtStore.contains(paid.transactionId)) self->OnFinished(paid.transactionId);
        const auto subscriptions = PerttyManager::GetGoogleSubscriptionReceiptList();
        if (!subscriptions.empty()) // they may have been renewed since
            NetworkManager::SubscriptionQueryRequest("", subscriptions, false, {});
    });
}

// ---- receipts on the disk

std::optional<CacheResult> IAPManager::FindReceipt(const std::string& orderId) const {
    const CacheResult* receipt = FindBy(receipts.GetAllCache(), orderId, &CacheResult::transactionId);
    return receipt ? std::optional(*receipt) : std::nullopt;
}

std::optional<CacheResult> IAPManager::FindUndelivered(PurchaseType type,
                                                       const std::string& productId) const {
    for (const CacheResult& paid : receipts.CacheOf(GameUtil::CurrentAccount()))
        if (!paid.isAnswered && paid.purchaseType == type && paid.productId == productId) return paid;
    return {};
}

// A receipt goes when both the server has answered and the store has finished it.
void IAPManager::ReplaceReceipt(const CacheResult& former, const CacheResult& changed) {
    if (changed.isAnswered && !changed.isOpen)
        receipts.UnCachePurchaseResult(former);
    else
        receipts.Replace(former, changed);
}

}
