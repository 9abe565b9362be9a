#include "game/ui/actions/TaskChests.h"

#include "common/records/RewardRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/ShopTables.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/ui/framework/UIManager.h"

namespace game {

const BoxData* TaskChest(ETaskRewardType type) {
    const auto& config = RowOf<GlobalConfigData>(0);
    const bool isForAccount = type == ETaskRewardType::BindFacebook;
    return FindRow<BoxData>(isForAccount ? config.bindFbBoxId : config.videoTaskBoxId);
}

void ShowTaskChests(const GetTaskRewardResponse& reply, ETaskRewardType type) {
    const BoxData* row = TaskChest(type);
    const int id = row ? row->id : 0; // 0: only what is in it is shown
    std::vector<BoxItem> chests;
    for (const SubsBoxReward& chest : reply.boxItems) chests.push_back({id, chest.rewardItems});
    // Rewards without a chest around them come in one.
    if (chests.empty() && !reply.rewardItems.empty()) chests.push_back({id, reply.rewardItems});
    if (chests.empty()) GameLog::LogError("Null box reward list");
    UIManager::Instance().ShowBoxReward(chests); // a window for each
    RaiseMoneyChanged(true);
}

}
