// Purchases for real money: the store charges the player, the server checks the receipt and delivers.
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
    // refuses or the player cancels.
    using Callback = std::function<void(EErrorCode, const std::optional<PurchaseVerifyResponse>&)>;

    // `storeId` is the store's name for a product, `identifierId` its row.
    void PurchaseShopPackage(const std::string& storeId, const std::string& packageUuid, Callback callback);
    void PurchaseGiftBagCash(int identifierId, const std::string& packageUuid, Callback callback);
    void PurchaseShopCash(int shopId, Callback callback); // a ShopData row
    void PurchaseTournamentEntry(const std::string& storeId, Callback callback);
    void PurchaseTokenCash(int identifierId, Callback callback);
    void PurchaseLimitBagCash(int identifierId, int configId, Callback callback);
    void PurchaseSubscription(int identifierId, ESubsriptionType tier, Callback callback);
    void PurchaseClubBoxCash(int identifierId, Callback callback);
    void PurchaseChallengeChance(int identifierId, const std::string& productId, Callback callback);

    bool inPurchasing() const { return current.has_value(); }
    void FinishPurchases(); // delivers what was paid but never arrived; after each sign-in

    void OnCreated() override;

private:
    enum class Minors { Limited, Free };
    void PayItem(const IdentifierData* product, PurchaseType type, const std::string& productId,
                 Callback callback, Minors minors = Minors::Limited);
    std::optional<IndentResult> OrderOf(const std::string& product) const;
    void OnPaySuccess(const StorePurchase& purchase);
    void OnFinished(const std::string& orderId);
    const CacheResult* ReceiptOf(const std::string& orderId) const;
    void Change(const CacheResult& paid, bool CacheResult::* what, bool to);
    void AskStore();
    void AskServerAgain(); // for open deliveries, until the server answers
    void OnPayFailed(const std::string& product, int code);
    void PurchaseVerifiy(const CacheResult& paid, Callback callback);
    void OnAnswered(const std::string& orderId, EErrorCode code, bool isLate);
    void OnDelivered(const std::string& product);

    struct Running {
        IndentResult order;
        Callback callback;
        std::shared_ptr<void> waiting;
    };
    struct Asked {      // a delivery that the server was asked for
        int number = 0; // of the request, however often it is sent
        engine::Handle<IRequest> request;
        bool isRefused = false;                 // for now
        std::optional<IndentResult> order = {}; // on the disk in place of the receipt
    };
    std::optional<Running> current;
    std::map<std::string, Asked> asked; // by the store's order
    std::set<std::string> told;         // open orders that the store has listed
    engine::TaskHandle patience, again;
    PurchaseCacher<IndentResult> orders{"IndentResult"};
    PurchaseCacher<CacheResult> receipts{"CacheResult"};
};

}
