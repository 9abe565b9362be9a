/*
 * Answers for single levels on the device, with progress and currencies kept in the settings
 * instead of on a server. LoadProgress must run first, as it fills the keeper that PassLevel and
 * DoubleReward then change and save.
 */
#include "game/api/LevelStandIn.h"

#include "engine/base/Settings.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::LevelStandIn {

namespace {
constexpr const char* kLevel = "offline_level";
constexpr const char* kCoin = "offline_coin";
constexpr const char* kCash = "offline_cash";

UserInfoKeeper& Player() { return *Module<UserInfoKeeper>::Instance(); }

void SaveProgress() {
    engine::Settings::SetInt(kLevel, Player().currentLevel);
    engine::Settings::SetInt(kCoin, int(Player().coin));
    engine::Settings::SetInt(kCash, int(Player().cash));
    engine::Settings::Save();
}

// The level's reward, which the player then has. Saved before anybody hears of it.
std::optional<RewardItem> Grant(int levelId) {
    const auto* row = FindRow<SingleGameRewardData>(levelId);
    // Any reward type other than cash is paid in coins.
    const bool isCash = row && row->rewardType == CurrencyType::Cash;
    if (row) (isCash ? Player().cash : Player().coin) += row->rewardNum;
    // Also saves when the level has no row, so that its passing is kept even without a reward.
    SaveProgress();
    if (!row) return {};
    const RewardItem reward{.type = isCash ? ERewardItemType::Cash : ERewardItemType::Coin,
                            .num = row->rewardNum};
    if (isCash)
        SignalMgr::Raise<EGameEvent::CashChanged>(false);
    else
        SignalMgr::Raise<EGameEvent::CoinChanged>(false);
    return reward;
}
}

void LoadProgress() {
    isOn = true;
    // With -1 for a fresh start, level 0 counts as a first win too, since 0 > -1.
    Player().currentLevel = engine::Settings::GetInt(kLevel, -1);
    Player().coin = engine::Settings::GetInt(kCoin, 0);
    Player().cash = engine::Settings::GetInt(kCash, 0);
}

IRequest* PassLevel(int levelId, bool win,
                    const NetworkManager::Callback<std::optional<RewardItem>>& callback) {
    // Has to be worked out before PassLevel moves the progress: with level 4 passed, winning 5
    // gives 5 > 4, but afterwards 5 > 5 would deny the reward.
    const bool isFirst = win && levelId > Player().currentLevel;
    if (win) Player().PassLevel(levelId);
    const auto reward = isFirst ? Grant(levelId) : std::nullopt;
    // Called before this function returns. There is no request to hand out, so callers get null
    // even on success.
    if (callback) callback(EErrorCode::None, reward, "");
    return nullptr;
}

IRequest* DoubleReward(int levelId, const NetworkManager::Callback<std::optional<RewardItem>>& callback) {
    // Pays the row's reward once more, so 50 coins become 100 in all.
    const auto reward = Grant(levelId);
    if (callback) callback(EErrorCode::None, reward, "");
    return nullptr;
}

}
