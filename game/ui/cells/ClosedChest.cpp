/*
 * Subtracts from the player's balance what is still hidden: the share that the window reports
 * through Holds if it is open, and the matching rewards of the queued chests. The result stops at
 * 0.
 */
#include "game/ui/cells/ClosedChest.h"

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

}
