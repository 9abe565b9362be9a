#include "game/shop/PackagePurchase.h"

#include "game/api/ShopRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

// Statistics hear of each click and of each purchase, by the same name.
void Report(int packageId) { GAHelper::DesignEvent(Concat("pack_buy_", packageId)); }

void OnBought(int packageId, const std::vector<RewardItem>& rewards,
              const std::vector<RewardItem>& chestRewards) {
    Report(packageId);
    ShowDelivery(rewards, chestRewards, ChestIn(packageId));
    SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
}

// Lets purses count down to what is left after paying, without the cash in the package, which is still on its
// way to them. They read the player's cash while they hear the signal, so for that moment it lacks this part.
void ShowPayment(const std::vector<RewardItem>& rewards) {
    std::int64_t& cash = Player().cash;
    const std::int64_t owned = cash;
    for (const RewardItem& reward : rewards)
        if (reward.type == ERewardItemType::Cash) cash -= reward.num;
    SignalMgr::Raise<EGameEvent::CashChanged>(false);
    cash = owned;
}

// For coins or cash.
void BuyInGame(const ShopPackage& package, const Cost& cost, const std::function<void()>& paid) {
    const auto send = [uuid = package.uuid](auto reply) {
        return NetworkManager::GetShopPackage(uuid, reply);
    };
    const auto done = [id = package.id, cost, paid](const std::vector<RewardItem>& rewards,
                                                    const std::vector<RewardItem>& chestRewards) {
        if (paid) paid();
        OnBought(id, rewards, chestRewards);
        if (cost.type == CostType::Cash) ShowPayment(rewards);
    };
    const auto isGameRunning = [ui = Handle(UIManager::Instance())] { return bool(ui); };
    SendWithRetry(isGameRunning, send, done);
}

}

int ChestIn(int packageId) {
    const auto* row = FindRow<GiftData>(packageId);
    return row && row->toolType == EPackageToolType::Chest ? row->toolId : 0;
}

// For real money, the table's `cost` is a product's id, else it is the amount.
Cost CostOf(const GiftData& row) { return {.type = row.costType, .num = row.cost, .id = row.cost}; }

void BuyPackage(const ShopPackage& package, const GiftData& row, const std::function<void()>& paid) {
    Report(package.id);
    const Cost cost = CostOf(row);
    if (!GameUtil::CanPayOrTell(cost.type, cost.num)) return;
    if (cost.type != CostType::CP) return BuyInGame(package, cost, paid);
    const auto* product = FindRow<IdentifierData>(cost.id);
    if (!product) return GameLog::LogErrorFormat("Error charging point id {0}", cost.id);
    IAPManager::Instance().PurchaseShopPackage(
        product->cpAndroid, package.uuid, // by this name, IAPManager knows it on every platform
        [id = package.id, paid](EErrorCode code, const std::optional<PurchaseVerifyResponse>& reply) {
            if (!CheckPayment(code) || !reply) return;
            if (paid) paid();
            OnBought(id, reply->rewardItems, reply->chestRewardItems);
        });
}

}
