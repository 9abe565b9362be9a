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

namespace {
const std::vector<PlacardData>& Levels() { return Tables().GetAllData<PlacardData>(); }
}

// ---- what the server has told

void TokenManager::SetTokenInfo(const TokenInfo& info) {
    const bool isOtherSeason = info.tokenSeasonId != Info.tokenSeasonId; // it may have begun during a match
    if (isOtherSeason) {
        TokenBuy = false;
        TokenAwards.clear();
    }
    Info = info;
    SeasonTime = Countdown(info.tokenSeasonTime);
}

void TokenManager::Update() {
    const bool isOver = Info.tokenSeasonId != 0 && SeasonTime.IsOver(); // 0: none was told yet
    if (!isOver || isAsking || Clock::RealTime() < asksAgainAt) return;
    isAsking = true;
    NetworkManager::TokenRefreshRequest(Guarded(this, &TokenManager::OnRefreshed));
}

void TokenManager::OnRefreshed(EErrorCode code, const std::string&) {
    constexpr double kSecondsBetweenRequests = 10; // the server's season may end a little later
    isAsking = false;
    asksAgainAt = Clock::RealTime() + kSecondsBetweenRequests;
    if (code == EErrorCode::None) SignalMgr::Raise<EGameEvent::TokenRefresh>();
}

// ---- how far the player is

PassProgress TokenManager::GetProgress() const { return PassProgressOf(Levels(), Info.tokenVitality); }
int TokenManager::GetCurrentLevel() const { return GetProgress().level; }
int TokenManager::GetCurrentLevelVitality() const { return GetProgress().points; }
int TokenManager::PointsOfCurrentLevel() const { return GetProgress().wanted; }

// ---- rewards

int TokenManager::BoxId() { return RowOf<GlobalConfigData>(0).tokenAdditionalReward; }

bool TokenManager::HasPaidHalf() const { return TokenBuy || CanBeHad(CostType::CP); }

bool TokenManager::IsGetAward(TokenAwardType type, int id) const {
    return std::ranges::count(TokenAwards, TokenAwardData{int(type), id}) > 0;
}

bool TokenManager::IsCanAward(TokenAwardType type, int id) const {
    const bool isChest = type == TokenAwardType::Box;
    const bool isFinished = isChest ? IsMaxLevel() : IsReached(id);
    const bool isForAll = type == TokenAwardType::Free || (isChest && !HasPaidHalf());
    return isFinished && !IsGetAward(type, id) && (isForAll || TokenBuy);
}

bool TokenManager::IsCanAward() const {
    return IsFirstResponse && (IsCanAward(TokenAwardType::Box, BoxId()) || !GetTokenData().empty());
}

std::vector<TokenAwardData> TokenManager::GetTokenData() const {
    std::vector<TokenAwardData> awards;
    for (const PlacardData& level : Levels())
        for (TokenAwardType type : {TokenAwardType::Free, TokenAwardType::Buy})
            if (IsCanAward(type, level.id)) awards.push_back({int(type), level.id});
    return awards;
}

}
