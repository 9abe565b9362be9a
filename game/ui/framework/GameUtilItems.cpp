#include "game/ui/framework/GameUtilItems.h"

#include "engine/base/Clock.h"
#include "game/core/util/Random.h"
#include "game/core/util/Times.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game::GameUtil {

bool CheckCurrency(CostType costType, std::int64_t cost) {
    if (costType == CostType::Coin) return Player().coin >= cost;
    return costType != CostType::Cash || Player().cash >= cost;
}

bool CanPayOrTell(CostType costType, std::int64_t cost) {
    const bool canPay = CheckCurrency(costType, cost);
    if (!canPay && costType == CostType::Cash) UIManager::Instance().ShowLackCashPopup();
    if (!canPay && costType == CostType::Coin) UIManager::Instance().ShowLackCoinPopup();
    return canPay;
}

RewardItem ItemToRewardItem(const Item& item) {
    switch (item.type) {
    case EItemType::Coin:
        return {.type = ERewardItemType::Coin, .num = item.num};
    case EItemType::Cash:
        return {.type = ERewardItemType::Cash, .num = item.num};
    case EItemType::Material:
        return {.type = ERewardItemType::Material, .itemId = item.id, .num = item.num};
    case EItemType::Fragment:
    case EItemType::FragmentCard:
        return {.type = ERewardItemType::Fragment, .itemId = item.id, .num = item.num};
    case EItemType::Card:
    case EItemType::Equip:
        break;
    }
    return {.type = ERewardItemType::Equip, .itemId = item.id, .num = item.num};
}

int GetCurTimeZone() {
    const auto now = std::int64_t(Clock::WallSeconds());
    return int(Util::ConvertDateTimeToInt(Util::UnixTimeStampToDateTime(now)) - now);
}

// ---- to try things out

static constexpr std::int64_t kHalfDay = 12 * 3600;

EquipItem GetDummyEquipItem(int id) {
    constexpr int kBalls = 34; // ids of the first ones
    if (id < 0) id = RandomBelow(kBalls);
    return {.uuid = std::to_string(id), .id = id, .level = 1, .remainDuration = kHalfDay};
}

EquipItem GetDummyEquipItem(const EquipmentData& config) {
    return {.uuid = std::to_string(config.id),
            .id = config.id,
            .level = config.baseLevel,
            .exp = 1,
            .remainDuration = 2 * kHalfDay};
}

RewardItem GetDummyRewardItem(EItemType type, int numOrId, std::string uuid) {
    const bool isMoney = type == EItemType::Coin || type == EItemType::Cash;
    RewardItem reward = ItemToRewardItem({.id = numOrId, .type = type, .num = isMoney ? numOrId : 1});
    if (reward.type != ERewardItemType::Equip) return reward;

    if (uuid.empty()) uuid = std::to_string(1000 + RandomBelow(999'000));
    EquipItem ball{.uuid = std::move(uuid), .id = numOrId, .remainDuration = kHalfDay, .curAttrValue = 2};
    if (const auto* row = FindRow<EquipmentData>(numOrId)) ball.aim = row->aim;
    reward.equipItem = std::move(ball);
    return reward;
}

}
