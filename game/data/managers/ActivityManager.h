// The timed activity that runs for this player: a treasure of which rewards are drawn (lucky or ghost
// treasure), or one that is searched step by step (find treasure).
#pragma once
#include "common/records/ActivityRecords.h"
#include "common/records/ErrorCode.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

constexpr const char* LOG_ACTIVITY = "Activity"; // the tag of all about it in the log

class ActivityManager : public engine::Entity {
public:
    // Each frame. Once a second it raises ActivityTimer and, if the time is over, asks the server what
    // comes next.
    void Update();

    // At most one of these is there.
    std::optional<LuckyTreasureRefreshData> luckyData;
    std::optional<FindTreasureRefreshData> findData;
    Countdown LeftTime; // until the activity ends

    // ---- the last search, and how the window shows it
    int FindIndex = 0; // the place that it led to
    bool IsFindAwardAnim = false;
    int FindRandomCircleCount = 0, FindRandomCount = 0; // fast laps, and slow steps after them

    const ActivityData* CurrentActivityData() const; // null if no activity is open
    bool HasActivitys() const { return CurrentActivityData(); }

    // What the server has told: nothing means that there is no activity any more. The second also gives the
    // player the rewards of a draw or a search.
    void RefreshData(const std::optional<ServerActivityData>& datas);
    void RefreshRewardData(const std::optional<ActivityRewardResponse>& reply);
    // The player has chosen another ball to be drawn. Only lucky treasures of the kind `Old` let them choose.
    void ResetOldBall(int oldId, int newId);

private:
    template <class Data> void SetActivityData(std::optional<Data>& place, const std::optional<Data>& told);
    void Close();
    void OnRefreshResponse(EErrorCode, const std::string&);

    double secondsToTick = 1;
    bool isAsking = false;
};

inline ActivityManager& Treasures() { return *Module<ActivityManager>::Instance(); }

}
