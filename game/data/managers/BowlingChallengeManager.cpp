/*
 * Keeps the server's last answer about the challenge and derives from it what the next play needs:
 * the rewards, the shape of the pins and the start itself. Both ways in end in Enter, which
 * reports a failed start as false; being led there is also limited by a day number in the
 * settings. GetNewShape draws a row and keeps it, and TodaysShape returns that row as long as the
 * current configuration still lists it.
 */
#include "game/data/managers/BowlingChallengeManager.h"

#include "engine/base/Guard.h"
#include "engine/base/Settings.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/Random.h"
#include "game/data/GameDataHub.h"
#include "game/data/Offers.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"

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
    // Sorts a copy, so the configuration keeps its own order. Steps with equal scores stay as they
    // were.
    std::ranges::stable_sort(steps, std::ranges::greater(), &ScoreReward::score);
    return steps;
}

// The setting that has the last day on which the game has led there by itself.
static std::string LastLedKey() { return PlayerMark() + "LastShowOutFreePlay"; }

bool BowlingChallengeManager::TryPlayChallenge(bool checkFreeOnly) {
    // Cleared first, so that a flag left from an earlier lead isn't reported for this play.
    needShowEnter = false;
    if (!Opended()) return false;
    if (checkFreeOnly) return LeadThere();
    GAHelper::TryBowlingChallenge();
    return Enter();
}

bool BowlingChallengeManager::LeadThere() {
    constexpr int kFirstDay = 2;
    const int today = Player().loginDay;
    // The day must be later than the stored one: after 5 was stored, 5 is refused and 6 passes.
    const bool isTime = today >= kFirstDay && today > engine::Settings::GetInt(LastLedKey());
    // Enter comes last, so nothing starts unless the other conditions hold. The day is stored only
    // after it has worked, which lets a failed start be tried again on the same day.
    if (!isTime || !CanFreePlay() || !Enter()) return false;
    engine::Settings::SetInt(LastLedKey(), today);
    engine::Settings::Save();
    needShowEnter = true;
    return true;
}

bool BowlingChallengeManager::Enter() {
    return engine::RunGuarded("challenge", [&] { GameFramework::StartBowlingChallenge(CurrentUseConfig()); });
}

const PinSolution& BowlingChallengeManager::GetNewShape() {
    const std::vector<int>& shapes = CurrentUseConfig().shapes;
    if (shapes.empty()) throw engine::Fault("The challenge has no pins");
    // The row is copied into currentShape, so a reference from here or from GetCurrentShape shows
    // the new shape after the next draw.
    currentShape = RowOf<PinSolution>(shapes[std::size_t(RandomBelow(int(shapes.size())))]);
    return currentShape;
}

const PinSolution* BowlingChallengeManager::TodaysShape() const {
    if (!Opended() || CurrentUseConfig().shapes.empty()) return nullptr;
    const std::vector<int>& shapes = CurrentUseConfig().shapes;
    // Empty datas mean that nothing has been drawn yet. A shape from an earlier configuration
    // counts only if today's list has it too; otherwise the first listed one stands in.
    const bool isOfToday = !currentShape.datas.empty() && std::ranges::count(shapes, currentShape.index) > 0;
    return isOfToday ? &currentShape : FindRow<PinSolution>(shapes[0]);
}

}
