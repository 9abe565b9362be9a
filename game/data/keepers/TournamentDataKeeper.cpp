#include "game/data/keepers/TournamentDataKeeper.h"

#include "game/api/TournamentRoutes.h"
#include "game/core/log/GameLog.h"

namespace game {

void TournamentDataKeeper::OnLoginSuccess() { NetworkManager::GetTournamentInfo({}); }

void TournamentDataKeeper::SetTournamentInfo(const TournamentInfo& info) {
    tournamentInfo = info;
    tournamentInfo->stage = std::clamp(info.stage, EStage::NotEnter, EStage::Fourth);
    freeEnter = Countdown(double(info.freeEnterRemainTime));
}

double TournamentDataKeeper::GetTournamentFreeEnterTime() const {
    return tournamentInfo ? freeEnter.Left() : -1;
}

void TournamentDataKeeper::UpdateTournamentMatchResult(bool win) {
    const bool isRunning = tournamentInfo && tournamentInfo->stage != EStage::NotEnter &&
                           tournamentInfo->stage != EStage::Fourth;
    if (!isRunning) return GameLog::LogError("Update tournament stage error, result", win);
    tournamentInfo->stage = EStage(int(tournamentInfo->stage) + 1);
    tournamentInfo->win = win;
}

void TournamentDataKeeper::ClearTournament() {
    if (tournamentInfo) tournamentInfo->stage = EStage::NotEnter;
}

}
