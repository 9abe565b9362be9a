#include "game/data/Offers.h"

#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "game/core/providers/StoreService.h"
#include "game/data/GameDataHub.h"

namespace game {

bool CanBeHad(CostType price) { return price != CostType::CP || StoreService::Instance().IsAvailable(); }

bool CanBeHad(const ShopPackage& package) {
    const GiftData* gift = FindRow<GiftData>(package.id);
    return !gift || CanBeHad(gift->costType);
}

}
