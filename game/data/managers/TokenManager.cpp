#include "game/data/managers/TokenManager.h"

#include "common/tables/RewardTables.h"
#include "game/data/GameDataHub.h"

namespace game {

TokenManager::Progress TokenManager::GetProgress() const {
    Progress progress{.points = Info.tokenVitality};
    for (const PlacardData& row : Module<GameDataHub>::Instance()->GetAllData<PlacardData>()) {
        if (progress.level > 0) {
            if (progress.points < progress.wanted) break;
            progress.points -= progress.wanted;
        }
        progress.level++;
        progress.wanted = row.pointPerLevel;
    }
    progress.points = std::min(progress.points, progress.wanted); // beyond the last level
    return progress;
}

bool TokenManager::IsCanAward(TokenAwardType type, int id) const {
    const bool isTaken = std::ranges::any_of(TokenAwards, [&](const TokenAwardData& award) {
        return award.awardType == int(type) && award.id == id;
    });
    return (id < GetCurrentLevel() || IsMaxLevel()) && !isTaken && (type != TokenAwardType::Buy || TokenBuy);
}

bool TokenManager::IsCanAward() const {
    return IsFirstResponse &&
           std::ranges::any_of(Module<GameDataHub>::Instance()->GetAllData<PlacardData>(), [&](auto& level) {
               return IsCanAward(TokenAwardType::Free, level.id) || IsCanAward(TokenAwardType::Buy, level.id);
           });
}

int TokenManager::GetCurrentLevel() const { return GetProgress().level; }
int TokenManager::GetCurrentLevelVitality() const { return GetProgress().points; }
int TokenManager::PointsOfCurrentLevel() const { return GetProgress().wanted; }

}
