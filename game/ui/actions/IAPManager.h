// Purchases for real money: the store charges the player, then the server checks the receipt and delivers.
//
// Nothing that was paid gets lost: whatever breaks, store and server are asked again, also in the next run.
// For that, the disk has
//     the order      before the store charges the player;
//     the receipt    in its place from then on, until the server has answered and the store has closed it.
#pragma once
#include "common/records/ErrorCode.h"
#include "engine/scene/Task.h"
#include "game/core/service/Singleton.h"
#include "game/data/managers/PurchaseCacher.h"
#include "game/net/IRequest.h"

#include <map>
#include <set>

namespace game {

struct IdentifierData;
struct StorePurchase;

class IAPManager : public MonoSingleton<IAPManager> {
public:
    // Called with the server's reply, when the keepers have what it delivers. Not called when the store
    // refuses, the player cancels or another purchase is under way.
    using Callback = std::function<void(EErrorCode, const std::optional<PurchaseVerifyResponse>&)>;

    // `storeId` is the store's name for a product, `identifierId` its row of IdentifierData.
    void PurchaseShopPackage(const std::string& storeId, const std::string& packageUuid, Callback callback);
    void PurchaseGiftBagCash(int identifierId, const std::string& packageUuid, Callback callback);
    void PurchaseShopCash(int shopId, Callback callback); // a row of ShopData
    void PurchaseTournamentEntry(const std::string& storeId, Callback callback);
    void PurchaseTokenCash(int identifierId, Callback callback);
    void PurchaseLimitBagCash(int identifierId, int configId, Callback callback);
    void PurchaseSubscription(int identifierId, ESubsriptionType tier, Callback callback);
    void PurchaseClubBoxCash(int identifierId, Callback callback);
    void PurchaseChallengeChance(int identifierId, const std::string& productId, Callback callback);

    bool inPurchasing() const { return current.has_value(); }
    void FinishPurchases(); // delivers what was paid but never arrived; call it after each sign-in

    void OnCreated() override;

private:
    enum class Minors { Limited, Free }; // whether the limits on what minors may pay apply

    // ---- the store
    void PayItem(const IdentifierData* product, PurchaseType type, const std::string& productId,
                 Callback callback, Minors minors = Minors::Limited);
    void PlaceOrder(const IndentResult& order, Callback callback);
    void AskSilentStore();
    void EndCurrent();
    void OnPaySuccess(const StorePurchase& purchase);
    void KeepReceipt(const StorePurchase& purchase, const CacheResult& receipt, const IndentResult& order);
    void OnPayFailed(const std::string& product, int code);
    void OnFinished(const std::string& orderId);
    std::optional<IndentResult> FindOrder(const std::string& product) const;

    // ---- the server
    void PurchaseVerifiy(const CacheResult& paid, Callback callback);
    void OnAnswered(const std::string& orderId, EErrorCode code, bool isAwaited);
    void CloseDelivery(const CacheResult& paid);
    void ReportDelivery(const std::string& product);
    void ShowLateDelivery(const CacheResult& paid);
    void AskServerAgain(); // for open deliveries, until the server answers

    // ---- receipts on the disk
    std::optional<CacheResult> FindReceipt(const std::string& orderId) const;
    std::optional<CacheResult> FindUndelivered(PurchaseType type, const std::string& productId) const;
    void ReplaceReceipt(const CacheResult& former, const CacheResult& changed);

    // The purchase for which the store's window is open.
    struct Purchase {
        IndentResult order;
        Callback callback;
        std::shared_ptr<void> loading; // covers the game
    };
    std::optional<Purchase> current;
    engine::TaskHandle storeTimeout;

    // What the server was asked to deliver.
    struct Delivery {
        int number = 0; // of the request, however often it is sent
        engine::Handle<IRequest> request;
        bool isRefused = false; // in this run; the next one asks again
    };
    std::map<std::string, Delivery> deliveries; // by the store's order id
    // By that id, too: orders that stay on the disk in place of receipts that couldn't be saved.
    std::map<std::string, IndentResult> ordersInPlace;
    engine::TaskHandle nextTry;

    std::set<std::string> openAtStore; // order ids that the store has told since it was last asked for all
    PurchaseCacher<IndentResult> orders{"IndentResult"};
    PurchaseCacher<CacheResult> receipts{"CacheResult"};
};

}
