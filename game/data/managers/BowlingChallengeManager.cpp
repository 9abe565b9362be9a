#include "game/data/managers/BowlingChallengeManager.h"

#include "engine/base/Guard.h"
#include "engine/base/Settings.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/Random.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/net/Session.h"

namespace game {

void BowlingChallengeManager::StoreInfo(const ChallengeInfo& told) {
    info = told;
    nextChallenge = Countdown(double(told.endTime));
}

void BowlingChallengeManager::StoreStart(const StartChallengeRsp& told, bool free) {
    StoreInfo(told);
    currentMatchId = told.matchId;
    isFree = free;
}

bool BowlingChallengeManager::IsSold() const {
    return !CanFreePlay() && !AlreadyPaid() && CanBeHad(CostType::CP);
}

std::vector<ScoreReward> BowlingChallengeManager::GetCurrentScoreRewards() const {
    const DailyChallengeCfg& config = CurrentUseConfig();
    std::vector<ScoreReward> steps = IsForFee() ? config.feeRewards : config.freeRewards;
    std::stable_sort(steps.begin(), steps.end());
    return steps;
}

bool BowlingChallengeManager::TryPlayChallenge(bool checkFreeOnly) {
    needShowEnter = false;
    if (!Opended()) return false;
    if (!checkFreeOnly) {
        GAHelper::TryBowlingChallenge();
        return Enter();
    }
    const UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
    const std::string lastShown = Session::AccountMark() + user.userId + "LastShowOutFreePlay";
    if (user.loginDay < 2 || user.loginDay <= engine::Settings::GetInt(lastShown) || !CanFreePlay() ||
        !Enter())
        return false;
    engine::Settings::SetInt(lastShown, user.loginDay);
    engine::Settings::Save();
    return needShowEnter = true;
}

bool BowlingChallengeManager::Enter() {
    return engine::RunGuarded("challenge", [&] { GameFramework::StartBowlingChallenge(CurrentUseConfig()); });
}

const PinSolution& BowlingChallengeManager::GetNewShape() {
    const std::vector<int>& shapes = CurrentUseConfig().shapes;
    const PinSolution* drawn =
        shapes.empty() ? nullptr : FindRow<PinSolution>(shapes[std::size_t(RandomBelow(int(shapes.size())))]);
    if (!drawn) throw engine::Fault("The challenge has no pins");
    return currentShape = *drawn;
}

const PinSolution* BowlingChallengeManager::TodaysShape() const {
    if (!Opended() || CurrentUseConfig().shapes.empty()) return nullptr;
    const std::vector<int>& shapes = CurrentUseConfig().shapes;
    const bool isDrawn = !currentShape.datas.empty() && std::ranges::count(shapes, currentShape.index) > 0;
    return isDrawn ? &currentShape : FindRow<PinSolution>(shapes[0]);
}

}
