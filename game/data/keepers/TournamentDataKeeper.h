// The player's current tournament, and how far they have come in it.
#pragma once
#include "common/records/TournamentRecords.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Countdown.h"

namespace game {

class TournamentDataKeeper : public engine::Entity {
public:
    std::optional<TournamentInfo> tournamentInfo; // its stage is the last match, won or lost, of at most four
    void SetTournamentInfo(const TournamentInfo& info);
    double GetTournamentFreeEnterTime() const;  // seconds until entering is free; -1 without a tournament
    void UpdateTournamentMatchResult(bool win); // after each match
    void ClearTournament();                     // the player isn't in it any more

private:
    void OnLoginSuccess();

    Countdown freeEnter;
    engine::Connection loginSuccess =
        SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &TournamentDataKeeper::OnLoginSuccess);
};

inline TournamentDataKeeper& Cups() { return *Module<TournamentDataKeeper>::Instance(); }

}
