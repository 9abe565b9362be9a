// For makers and tests: a store where everything is free, and ends as wished.
#pragma once
#include "engine/base/Entity.h"
#include "game/core/providers/NativeIap.h"
#include "game/core/providers/StoreService.h"

#include <filesystem>
#include <map>
#include <set>

namespace game {

enum class EPayment {
    Told,
    Refused,
    Cancelled, // by the player
    Late,      // it is told some seconds later, though it may have been found before
    Pending,   // it is paid some seconds later, as with cash at a counter
    Untold,    // it was paid, but the game hears of it only when it asks again
    Killed,    // and the game ends at once
    Silent,    // it is neither paid nor told
    Stuck,     // it can't be finished at first, so the store tells of it again
    Once       // a subscription that is never renewed
};

class TestStore final : public INativeIap, public engine::Entity {
public:
    // One after another, then from the first again. From now on.
    static void Use(std::vector<EPayment> ends);
    static void Use(EPayment end = EPayment::Told) { Use(std::vector{end}); }
    // "paid,refused,cancelled,late,pending,untold,killed,silent,stuck,once", or "1" for paid ones. False when
    // it says anything else.
    static bool Use(std::string_view ends);
    static void End() { StoreService::Provide(nullptr); }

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
    void Save() const;

    // A store forgets nothing when the game ends.
    struct Books {
        std::vector<StoreReceipt> bought, subscriptions;
        FIELDS(bought, subscriptions)
    };

    IPurchaseEventListener* listener = nullptr;
    std::vector<EPayment> ends;
    std::size_t asked = 0;
    std::map<SkuType, std::vector<std::string>> products;
    std::filesystem::path file;
    std::set<std::string> stuck, once; // tokens
    Books books;
};

}
