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
    const GlobalConfigData& config = *Module<GameDataHub>::Instance()->GlobalConfig();
    return FindRow<BoxData>(type == ETaskRewardType::BindFacebook ? config.bindFbBoxId
                                                                  : config.videoTaskBoxId);
}

void ShowTaskChests(const GetTaskRewardResponse& reply, ETaskRewardType type) {
    const BoxData* row = TaskChest(type);
    std::vector<BoxItem> chests;
    for (const SubsBoxReward& chest : reply.boxItems)
        chests.push_back({row ? row->id : 0, chest.rewardItems});
    if (chests.empty() && !reply.rewardItems.empty())
        chests.push_back({row ? row->id : 0, reply.rewardItems});
    if (chests.empty()) GameLog::LogError("Null box reward list");
    UIManager::Instance().ShowBoxReward(chests);
    RaiseMoneyChanged(true);
}

}
