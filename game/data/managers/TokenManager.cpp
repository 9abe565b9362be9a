#include "game/data/managers/TokenManager.h"

#include "common/rules/PassLevels.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/RewardTables.h"
#include "engine/base/Clock.h"
#include "game/api/SeasonPassRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"

using namespace engine;

namespace game {

TokenManager::Progress TokenManager::GetProgress() const {
    const auto& levels = Module<GameDataHub>::Instance()->GetAllData<PlacardData>();
    const PassProgress now = PassProgressOf(levels, Info.tokenVitality);
    return {now.level, now.points, now.wanted};
}

// Another season may have begun during a match: what was bought and taken belonged to the one before.
void TokenManager::SetTokenInfo(const TokenInfo& info) {
    if (info.tokenSeasonId != Info.tokenSeasonId) {
        TokenBuy = false;
        TokenAwards.clear();
    }
    Info = info;
    SeasonTime = Countdown(info.tokenSeasonTime);
}

int TokenManager::BoxId() { return Module<GameDataHub>::Instance()->GlobalConfig()->tokenAdditionalReward; }

bool TokenManager::IsGetAward(TokenAwardType type, int id) const {
    return std::ranges::count(TokenAwards, TokenAwardData{int(type), id});
}

bool TokenManager::HasPaidHalf() const { return TokenBuy || CanBeHad(CostType::CP); }

bool TokenManager::IsCanAward(TokenAwardType type, int id) const {
    const bool isForAll = type == TokenAwardType::Free || (type == TokenAwardType::Box && !HasPaidHalf());
    return (type == TokenAwardType::Box ? IsMaxLevel() : IsReached(id)) && !IsGetAward(type, id) &&
           (isForAll || TokenBuy);
}

bool TokenManager::IsCanAward() const {
    return IsFirstResponse && (IsCanAward(TokenAwardType::Box, BoxId()) || !GetTokenData().empty());
}

std::vector<TokenAwardData> TokenManager::GetTokenData() const {
    std::vector<TokenAwardData> awards;
    for (const PlacardData& level : Module<GameDataHub>::Instance()->GetAllData<PlacardData>())
        for (auto type : {TokenAwardType::Free, TokenAwardType::Buy})
            if (IsCanAward(type, level.id)) awards.push_back({int(type), level.id});
    return awards;
}

void TokenManager::Update() {
    if (Info.tokenSeasonId == 0 || !SeasonTime.IsOver() || isAsking || Clock::RealTime() < asksAgainAt)
        return;
    isAsking = true;
    NetworkManager::TokenRefreshRequest(Guarded(this, &TokenManager::OnRefreshed));
}

void TokenManager::OnRefreshed(EErrorCode code, const std::string&) {
    constexpr double kPause = 10; // seconds
    isAsking = false;
    asksAgainAt = Clock::RealTime() + kPause;
    if (code == EErrorCode::None) SignalMgr::Raise<EGameEvent::TokenRefresh>();
}

int TokenManager::GetCurrentLevel() const { return GetProgress().level; }
int TokenManager::GetCurrentLevelVitality() const { return GetProgress().points; }
int TokenManager::PointsOfCurrentLevel() const { return GetProgress().wanted; }

}
