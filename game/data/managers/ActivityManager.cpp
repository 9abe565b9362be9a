#include "game/data/managers/ActivityManager.h"

#include "common/Find.h"
#include "game/api/ActivityRoutes.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

const ActivityData* ActivityManager::CurrentActivityData() const {
    const ActivityData* current = nullptr;
    if (findData) current = &*findData;
    if (luckyData) current = &*luckyData;
    return current && current->state == EActivityStateType::Open ? current : nullptr;
}

void ActivityManager::Update() {
    if (!CurrentActivityData()) return;
    secondsToTick -= engine::Clock::RealDelta();
    if (secondsToTick > 0) return;
    secondsToTick = 1;
    if (LeftTime.IsOver() && !isAsking) {
        isAsking = true;
        GameLog::Log(LOG_ACTIVITY, "the countdown is over, asking again");
        NetworkManager::ActivityRefreshRequest(
            {EActivityType::FindTreasure, EActivityType::LuckyTreasure, EActivityType::GhostTreasure}, 0,
            engine::Guarded(this, &ActivityManager::OnRefreshResponse));
    }
    SignalMgr::Raise<EGameEvent::ActivityTimer>();
}

void ActivityManager::OnRefreshResponse(EErrorCode, const std::string&) {
    isAsking = false;
    SignalMgr::Raise<EGameEvent::ActivityRefresh>();
}

void ActivityManager::ResetOldBall(int oldId, int newId) {
    if (findData) return GameLog::Log(LOG_ACTIVITY, "wrong kind of data: FindTreasureRefreshData");
    if (!luckyData || luckyData->luckyType != ELuckyTreasureType::Old) return;
    if (int* ball = FindBy(luckyData->balls, oldId, std::identity())) *ball = newId;
}

void ActivityManager::Close() {
    luckyData.reset();
    findData.reset();
}

// `place` is where it is kept here. Each answer that has data tells of one of the two: this ignores the
// other.
template <class Data>
void ActivityManager::SetActivityData(std::optional<Data>& place, const std::optional<Data>& told) {
    if (!told) return;
    const bool isKnown =
        told->type >= EActivityType::LuckyTreasure && told->type <= EActivityType::GhostTreasure;
    if (!isKnown) return GameLog::LogError("Unknown type: ", int(told->type));
    Close();
    place = told;
    LeftTime = Countdown(told->timer);
}

void ActivityManager::RefreshData(const std::optional<ServerActivityData>& datas) {
    if (!datas) return Close();
    SetActivityData(luckyData, datas->luckyData);
    SetActivityData(findData, datas->findData);
}

void ActivityManager::RefreshRewardData(const std::optional<ActivityRewardResponse>& reply) {
    if (!reply) return Close();
    if (!CurrentActivityData()) GameLog::Log(LOG_ACTIVITY, "no event is on"); // but it was paid for
    Player().GetRewardItem(reply->items);
    SetActivityData(luckyData, reply->luckData);
    SetActivityData(findData, reply->findData);
    FindIndex = reply->findIndex;
}

}
