#include "game/data/managers/PerttyManager.h"

#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

int PerttyManager::LimitBagDotNumber() const {
    if (GiftBagDatas.empty() && !IsLimitDot) return 0;
    int number = 0;
    for (const LimitedPackData& pack : Module<GameDataHub>::Instance()->GetAllData<LimitedPackData>()) {
        if (pack.purchaseId != 0) continue;
        const auto taken = std::ranges::find(GiftBagDatas, pack.id, &LimitGiftBagData::id);
        number += std::max(pack.limitPurchase - (taken == GiftBagDatas.end() ? 0 : taken->count), 0);
    }
    return number;
}

void PerttyManager::RefreshSubscriptionData(const std::optional<game::Subscription>& subscription) {
    const bool wasSubscribed = IsSubscription();
    Subscription = subscription;
    if (!Subscription) return;
    SubscriptionTime = Countdown(Subscription->leftDay);
    if (wasSubscribed && !IsSubscription()) // and no longer wears what only subscribers may
        Module<UserInfoKeeper>::Instance()->ChangeAvatar(Subscription->avatarId);
    if (!Subscription->rewardItem) return;
    EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    if (IsSubscription())
        equipment.UpdateSubscriptionPin(*Subscription->rewardItem);
    else
        equipment.RemoveSubscriptionPin(*Subscription->rewardItem);
}

}
