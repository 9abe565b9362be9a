#include "game/data/Offers.h"

#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "game/core/providers/StoreService.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

bool CanBeHad(CostType price) {
    const bool isRealMoney = price == CostType::CP;
    return !isRealMoney || StoreService::Instance().IsAvailable();
}

bool CanBeHad(const ShopPackage& package) {
    const GiftData* gift = FindRow<GiftData>(package.id);
    return !gift || CanBeHad(gift->costType); // without a row, nothing says that it costs real money
}

bool CanBePaid(const ShopPackage& package) {
    const GiftData* gift = FindRow<GiftData>(package.id);
    if (gift && gift->costType == CostType::Coin) return Player().coin >= gift->cost;
    if (gift && gift->costType == CostType::Cash) return Player().cash >= gift->cost;
    return CanBeHad(package);
}

}
