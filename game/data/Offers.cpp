#include "game/data/Offers.h"

#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "game/core/providers/StoreService.h"
#include "game/data/GameDataHub.h"

namespace game {

bool CanBeHad(CostType price) {
    const bool isRealMoney = price == CostType::CP;
    return !isRealMoney || StoreService::Instance().IsAvailable();
}

bool CanBeHad(const ShopPackage& package) {
    const GiftData* gift = FindRow<GiftData>(package.id);
    return !gift || CanBeHad(gift->costType); // without a row, nothing says that it costs real money
}

}
