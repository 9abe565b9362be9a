// The timed activity that runs for this player.
#pragma once
#include "common/records/ActivityRecords.h"
#include "game/core/util/Countdown.h"

namespace game {

class ActivityManager : public engine::Entity {
public:
    void Update() {}

    // One of the two at most.
    std::optional<LuckyTreasureRefreshData> luckyData; // of a lucky or a ghost treasure
    std::optional<FindTreasureRefreshData> findData;
    Countdown LeftTime;
    int FindIndex = 0; // where the last search led

    const ActivityData* CurrentActivityData() const; // null: none
    bool HasActivitys() const { return CurrentActivityData(); }

    void RefreshData(const std::optional<ServerActivityData>& datas);
    void RefreshRewardData(const std::optional<ActivityRewardResponse>& reply); // also grants what was won

private:
    void SetActivityData(const LuckyTreasureRefreshData& data);
    void SetActivityData(const FindTreasureRefreshData& data);
    void Close();
};

}
