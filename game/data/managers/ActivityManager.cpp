#include "game/data/managers/ActivityManager.h"

#include "game/core/service/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

const ActivityData* ActivityManager::CurrentActivityData() const {
    const ActivityData* current = findData ? static_cast<const ActivityData*>(&*findData) : nullptr;
    if (luckyData) current = &*luckyData;
    return current && current->state == EActivityStateType::Open ? current : nullptr;
}

void ActivityManager::Close() {
    luckyData.reset();
    findData.reset();
}

void ActivityManager::SetActivityData(const LuckyTreasureRefreshData& data) {
    Close();
    luckyData = data;
    LeftTime = Countdown(data.timer);
}

void ActivityManager::SetActivityData(const FindTreasureRefreshData& data) {
    Close();
    findData = data;
    LeftTime = Countdown(data.timer);
}

void ActivityManager::RefreshData(const std::optional<ServerActivityData>& datas) {
    if (!datas) return Close();
    if (datas->luckyData) SetActivityData(*datas->luckyData);
    if (datas->findData) SetActivityData(*datas->findData);
}

void ActivityManager::RefreshRewardData(const std::optional<ActivityRewardResponse>& reply) {
    if (!reply) return Close();
    Module<UserInfoKeeper>::Instance()->GetRewardItem(reply->items);
    if (reply->luckData) SetActivityData(*reply->luckData);
    if (reply->findData) SetActivityData(*reply->findData);
    FindIndex = reply->findIndex;
}

}
