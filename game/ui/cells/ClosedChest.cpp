#include "game/ui/cells/ClosedChest.h"

#include "game/core/signal/Money.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"

namespace game {

std::int64_t SeenMoney(ERewardItemType money) {
    std::int64_t seen = money == ERewardItemType::Cash ? Player().cash : Player().coin;
    const auto* open = dynamic_cast<ClosedChest*>(UIManager::Instance().GetPopupWindow(EWindow::OpenBox));
    if (open) seen -= open->Holds(money);
    for (const OpenBoxWindowData& waiting : QueuedChests())
        for (const RewardItem& item : waiting.rewardList)
            if (item.type == money) seen -= item.num;
    return std::max<std::int64_t>(0, seen);
}

// Purses read the account while they hear the signal, so for that moment it lacks the rewards.
void ShowMoneyWithout(const std::vector<RewardItem>& rewards) {
    UserInfoKeeper& player = Player();
    const std::int64_t coin = player.coin, cash = player.cash;
    for (const RewardItem& reward : rewards) {
        if (reward.type == ERewardItemType::Coin) player.coin -= reward.num;
        if (reward.type == ERewardItemType::Cash) player.cash -= reward.num;
    }
    RaiseMoneyChanged();
    player.coin = coin;
    player.cash = cash;
}

}
