#include "game/data/keepers/FunPlayDataKeeper.h"

#include "common/Find.h"
#include "common/tables/RewardTables.h"
#include "game/api/FunPlayRoutes.h"
#include "game/data/GameDataHub.h"
#include "game/data/Halls.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

void FunPlayDataKeeper::OnLoginSuccess() { NetworkManager::GetFunPlayInfo({}); }

void FunPlayDataKeeper::SetFunPlayInfos(const FunPlayInfoResponse& reply) {
    for (const FunPlayInfo& info : reply.funPlayInfos) UpdateFunPlayInfo(info);
    allOpen = Countdown(double(reply.openCountdown));
}

void FunPlayDataKeeper::UpdateFunPlayInfo(const FunPlayInfo& info) {
    if (info.type < FunPlayType::drunkBowling || info.type > FunPlayType::strikeMaster) return;
    modes[info.type] = {info, Countdown(double(info.timeRemain))};
}

const FunPlayInfo* FunPlayDataKeeper::GetFunPlayInfo(FunPlayType type) const {
    const Mode* mode = FindIn(modes, type);
    return mode ? &mode->info : nullptr;
}

double FunPlayDataKeeper::GetFunPlayTime(FunPlayType type) const {
    const Mode* mode = FindIn(modes, type);
    return mode ? mode->time.Left() : 0;
}

bool FunPlayDataKeeper::IsOutOfDate() const {
    return modes.empty() ||
           std::ranges::any_of(modes, [](const auto& mode) { return mode.second.time.IsOver(); });
}

const ActivityConfigData* FunPlayDataKeeper::GetActivityConfig(FunPlayType type) {
    const auto fits = [type, league = OwnLeague()](const ActivityConfigData& row) {
        return row.type == type && row.eloId == league;
    };
    return FindBy(Tables().GetAllData<ActivityConfigData>(), true, fits);
}

}
