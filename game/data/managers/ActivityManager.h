// The timed activity that runs for this player.
#pragma once
#include "common/records/ActivityRecords.h"
#include "common/records/ErrorCode.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

constexpr const char* LOG_ACTIVITY = "Activity"; // the tag of all about it in the log

class ActivityManager : public engine::Entity {
public:
    void Update(); // each frame; once a second it looks at the clock

    // One of the two at most.
    std::optional<LuckyTreasureRefreshData> luckyData; // of a lucky or a ghost treasure
    std::optional<FindTreasureRefreshData> findData;
    Countdown LeftTime;
    int FindIndex = 0; // where the last search led

    // Of a search that is being shown.
    bool IsFindAwardAnim = false;
    int FindRandomCircleCount = 0, FindRandomCount = 0; // fast laps, and slow steps after them

    const ActivityData* CurrentActivityData() const; // null: none
    bool HasActivitys() const { return CurrentActivityData(); }

    void RefreshData(const std::optional<ServerActivityData>& datas);
    void RefreshRewardData(const std::optional<ActivityRewardResponse>& reply); // also grants what was won
    void ResetOldBall(int oldId, int newId); // one of the balls that a board may hold

private:
    void SetActivityData(const LuckyTreasureRefreshData& data);
    void SetActivityData(const FindTreasureRefreshData& data);
    void Close();
    void OnRefreshResponse(EErrorCode, const std::string&);

    double toTick = 1; // seconds
    bool isSending = false;
};

inline ActivityManager& Treasures() { return *Module<ActivityManager>::Instance(); }

}
