// What the server does for single levels, until it can be reached.
#include "engine/base/Settings.h"
#include "game/core/boot/Module.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/tables/GameDataHub.h"
#include "game/net/api/NetworkManager.h"

namespace game {

namespace {
constexpr const char* kProgressKey = "offline_level";

std::optional<RewardItem> RewardOf(int levelId) {
    const auto* row = Module<GameDataHub>::Instance()->GetData<SingleGameRewardData>(levelId);
    if (!row) return {};
    const bool isCash = row->rewardType == CurrencyType::Cash;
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
    if (callback) callback(EErrorCode::None, isFirst ? RewardOf(levelId) : std::nullopt, "");
    return nullptr;
}

IRequest* NetworkManager::SingleLevelDoubleReward(int levelId,
                                                  Callback<const std::optional<RewardItem>&> callback) {
    if (callback) callback(EErrorCode::None, RewardOf(levelId), "");
    return nullptr;
}

}
