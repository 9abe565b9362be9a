// What the server does for single levels, until it can be reached.
#include "engine/base/Settings.h"
#include "game/core/boot/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/tables/GameDataHub.h"
#include "game/net/api/NetworkManager.h"

namespace game {

namespace {
constexpr const char* kProgressKey = "offline_level";

// The level's reward, which the player then has.
std::optional<RewardItem> Grant(int levelId) {
    const auto* row = Module<GameDataHub>::Instance()->GetData<SingleGameRewardData>(levelId);
    if (!row) return {};
    const bool isCash = row->rewardType == CurrencyType::Cash;
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    (isCash ? player.cash : player.coin) += row->rewardNum;
    SignalMgr::Raise(isCash ? EGameEvent::CashChanged : EGameEvent::CoinChanged, false);
    return RewardItem{.type = isCash ? ERewardItemType::Cash : ERewardItemType::Coin, .num = row->rewardNum};
}
}

int NetworkManager::SavedLevel() { return engine::Settings::GetInt(kProgressKey, -1); }

IRequest* NetworkManager::PassLevelRequest(int levelId, bool win, int,
                                           Callback<const std::optional<RewardItem>&> callback) {
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    const bool isFirst = win && levelId > player.currentLevel;
    if (win) player.PassLevel(levelId);
    engine::Settings::SetInt(kProgressKey, player.currentLevel);
    engine::Settings::Save();
    const auto reward = isFirst ? Grant(levelId) : std::nullopt;
    if (callback) callback(EErrorCode::None, reward, "");
    return nullptr;
}

IRequest* NetworkManager::SingleLevelDoubleReward(int levelId,
                                                  Callback<const std::optional<RewardItem>&> callback) {
    const auto reward = Grant(levelId);
    if (callback) callback(EErrorCode::None, reward, "");
    return nullptr;
}

}
