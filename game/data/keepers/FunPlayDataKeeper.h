// The fun modes, such as domino bowling, each of which is open for some time and then closed. The daily
// challenge is none of them: BowlingChallengeManager has that.
#pragma once
#include "common/records/FunPlayRecords.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Countdown.h"

namespace game {

struct ActivityConfigData;

class FunPlayDataKeeper : public engine::Entity {
public:
    FunPlayType currentPlayType{}; // the mode that was chosen to be played
    void SetFunPlayInfos(const FunPlayInfoResponse& reply);
    void UpdateFunPlayInfo(const FunPlayInfo& info);
    void Forget() { modes.clear(); } // they may have changed: windows ask the server when they need them

    const FunPlayInfo* GetFunPlayInfo(FunPlayType type) const; // null before the server has told
    double GetFunPlayTime(FunPlayType type) const; // seconds until it closes or, if it is closed, opens
    double GetFunPlayOpenCountdown() const { return allOpen.Left(); } // seconds until there are any modes
    bool IsOutOfDate() const; // nothing is known, or a mode has opened or closed since the server told
    // The row for this mode and the player's league; null when there is none.
    static const ActivityConfigData* GetActivityConfig(FunPlayType type);

private:
    void OnLoginSuccess();

    struct Mode {
        FunPlayInfo info;
        Countdown time; // see GetFunPlayTime
    };
    std::map<FunPlayType, Mode> modes;
    Countdown allOpen;
    engine::Connection loginSuccess =
        SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &FunPlayDataKeeper::OnLoginSuccess);
};

inline FunPlayDataKeeper& FunPlays() { return *Module<FunPlayDataKeeper>::Instance(); }

}
