#include "game/equipment/MaterialOffer.h"

#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(MaterialOffer)

void MaterialOffer::Show(int materialId) {
    const auto* row = FindRow<UpgradeMaterialData>(materialId);
    materialItem->SetMaterial(materialId);
    description->SetKey(row ? row->description : "");
    owned->SetText(GameUtil::FormatCurrency(Player().GetMaterialItemNum(materialId)));
    const auto& rows = Tables().GetAllData<ShopData>();
    const auto offer = std::ranges::find_if(rows, [&](const ShopData& sold) {
        return sold.shopItemType == ShopItemType::Material && sold.itemId == materialId;
    });
    purchase->Show(offer == rows.end() ? nullptr : &*offer);
}

}
