// The timed fun modes; the daily challenge is none of them.
#pragma once
#include "common/records/FunPlayRecords.h"
#include "engine/base/Event.h"
#include "game/core/service/Module.h"
#include "game/core/util/Countdown.h"

namespace game {

struct ActivityConfigData;

class FunPlayDataKeeper : public engine::Entity {
public:
    FunPlayDataKeeper();

    FunPlayType currentPlayType{}; // chosen to be played
    void SetFunPlayInfos(const FunPlayInfoResponse& reply);
    void UpdateFunPlayInfo(const FunPlayInfo& info);
    void Forget() { infos.clear(); } // the server knows better: windows ask it when they need them

    const FunPlayInfo* GetFunPlayInfo(FunPlayType type) const; // null before the server has told
    double GetFunPlayTime(FunPlayType type) const; // seconds until an open mode closes, or a closed one opens
    double GetFunPlayOpenCountdown() const { return allOpen.Left(); } // until the modes open as a whole
    bool IsOutOfDate() const; // one has opened or closed since the server told
    // The mode's row for the player's league; null when there is none.
    static const ActivityConfigData* GetActivityConfig(FunPlayType type);

private:
    void OnLoginSuccess();

    std::map<FunPlayType, FunPlayInfo> infos;
    std::map<FunPlayType, Countdown> times;
    Countdown allOpen;
    engine::Connection loginSuccess;
};

inline FunPlayDataKeeper& FunPlays() { return *Module<FunPlayDataKeeper>::Instance(); }

}
