#include "game/ui/framework/GameUtilItems.h"

#include "engine/base/Clock.h"
#include "game/core/util/Random.h"
#include "game/core/util/Util.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

using namespace engine;

namespace game::GameUtil {

bool CheckCurrency(CostType costType, std::int64_t cost) {
    switch (costType) {
    case CostType::Coin:
        return Player().coin >= cost;
    case CostType::Cash:
        return Player().cash >= cost;
    default:
        return true;
    }
}

// ---- items to try things out

EquipItem GetDummyEquipItem(int id) {
    if (id < 0) id = RandomBelow(34);
    return {.uuid = std::to_string(id), .id = id, .level = 1, .remainDuration = 43200};
}
EquipItem GetDummyEquipItem(const EquipmentData& config) {
    return {.uuid = std::to_string(config.id),
            .id = config.id,
            .level = config.baseLevel,
            .exp = 1,
            .remainDuration = 86400};
}

// ---- rewards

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
    default:
        return {.type = ERewardItemType::Equip, .itemId = item.id, .num = item.num};
    }
}

RewardItem GetDummyRewardItem(EItemType type, int numOrId, std::string uuid) {
    const bool isMoney = type == EItemType::Coin || type == EItemType::Cash;
    RewardItem reward = ItemToRewardItem({isMoney ? 0 : numOrId, type, isMoney ? numOrId : 1});
    if (reward.type != ERewardItemType::Equip) return reward;
    const auto* row = FindRow<EquipmentData>(numOrId);
    if (uuid.empty()) uuid = std::to_string(1000 + RandomBelow(999'000));
    reward.equipItem = EquipItem{.uuid = std::move(uuid),
                                 .id = numOrId,
                                 .remainDuration = 43200,
                                 .aim = row ? row->aim : 0,
                                 .curAttrValue = 2};
    return reward;
}

int GetCurTimeZone() {
    const auto now = std::int64_t(Clock::WallSeconds());
    return int(Util::ConvertDateTimeToInt(Util::UnixTimeStampToDateTime(now)) - now);
}

}
