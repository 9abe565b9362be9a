// Stands in for the store where players pay real money, for makers and tests: everything is free there, and
// purchases end as they wish. Makers switch it on by the environment variable LANECREST_STORE.
#pragma once
#include "engine/base/Entity.h"
#include "game/core/providers/NativeIap.h"
#include "game/core/providers/StoreService.h"

#include <filesystem>
#include <map>
#include <set>

namespace game {

enum class EPayment {
    Told, // it is paid, and the game hears of it at once
    Refused,
    Cancelled, // by the player
    Late,      // it is paid, but the game hears of it some seconds later, even if it has asked before
    Pending,   // it is paid some seconds later, as with cash at a counter
    Untold,    // it is paid, but the game hears of it only when it asks
    Killed,    // it is paid, and the game is killed before it hears of it
    Silent,    // it isn't paid, and the game never hears of it
    Stuck,     // it is paid, but the store refuses once to finish it, and so tells of it again
    Once       // a subscription that is never renewed
};

class TestStore final : public INativeIap, public engine::Entity {
public:
    // From now on there is a store. Purchases end in these ways, of which there must be one, in turns.
    static void Use(std::vector<EPayment> ends);
    static void Use(EPayment end = EPayment::Told) { Use(std::vector{end}); }
    // The same for a text such as "paid,refused,cancelled,late,pending,untold,killed,silent,stuck,once", or
    // "1" for paid ones. False, and nothing changes, when it says anything else.
    static bool Use(std::string_view ends);
    static void End() { StoreService::Provide(nullptr); } // there is no store any more

    explicit TestStore(std::vector<EPayment> ends);
    void Init(IPurchaseEventListener& newListener) override {
        listener = &newListener;
        Connect();
    }
    void Connect() override { listener->OnSetupSuccess(); }
    void SetSkus(SkuType type, const std::vector<StoreProduct>& products) override;
    void QueryInventory(SkuType type) override;
    void CheckPurchases(SkuType type) override;
    void Purchase(const std::string& productId) override { Buy(SkuType::InApp, productId); }
    void Subscriptions(const std::string& productId) override { Buy(SkuType::Subs, productId); }
    void Consume(const std::string& token) override;
    void AcKnowledge(const std::string& token) override;

private:
    void Buy(SkuType type, const std::string& productId);
    void Pay(SkuType type, const StoreReceipt& receipt);
    void TellLater(SkuType type, const std::string& receipt) const;
    void Save() const;

    // Kept in a file, since a store forgets nothing when the game ends.
    struct Books {
        std::vector<StoreReceipt> bought, subscriptions; // what isn't consumed, and what runs
        FIELDS(bought, subscriptions)
    };

    IPurchaseEventListener* listener = nullptr; // of the IAP that owns this; Init, the first call, sets it
    std::vector<EPayment> ends;
    std::size_t asked = 0;                                // purchases so far
    std::map<SkuType, std::vector<std::string>> products; // each as the store describes it, in JSON
    std::filesystem::path file;
    std::set<std::string> stuck, once; // tokens of purchases that end so
    Books books;
};

}
