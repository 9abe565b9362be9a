// The page of EquipWindow with materials, which raise balls to their next class: what they are for, and how
// many the player has.
#include "common/tables/ShopTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/equipment/BallParts.h"
#include "game/equipment/EquipPageView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/widgets/ListView.h"

using namespace engine;

namespace game {

class EquipToolItemView final : public View {
public:
    void SetData(const UpgradeMaterialData& row) {
        quality = row.quality;
        nameTxt->SetKey(row.name);
        cardImg->SetSprite(GameResManager::GetQualityBackground(int(quality)));
        toolIcon->SetSprite(GameResManager::GetMaterialSprite(row.id));
        description->SetKey(row.description);
        numTxt->SetText(GameUtil::FormatCurrency(Player().GetMaterialItemNum(row.id)));
    }

private:
    void OnObtain() {
        GAHelper::DesignEvent("get_button_material_" + QualityEvent(quality));
        SignalMgr::Raise<EGameEvent::OnObtainMaterial>(); // the lobby leads to the shop
    }

    Part<Text> nameTxt{this, "name"}, description{this, "description"}, numTxt{this, "num"};
    Part<Image> cardImg{this, "card"}, toolIcon{this, "card/icon"};
    Part<Button> obtainBtn{this, "obtain", &EquipToolItemView::OnObtain};
    EquipQuality quality{};
};
REGISTER_COMPONENT(EquipToolItemView)

class EquipToolPage final : public EquipPageView {
public:
    void OnCreate() override {
        tools->AddKind<EquipToolItemView>("Cell/ToolItem", [](EquipToolItemView& item, int index) {
            item.SetData(Rows()[std::size_t(index)]);
        });
    }
    void RefreshView() override { tools->Show(int(Rows().size()), ListView::Place::Kept); }

private:
    static const std::vector<UpgradeMaterialData>& Rows() {
        return Tables().GetAllData<UpgradeMaterialData>();
    }
    Part<ListView> tools{this, "tools"};
};
REGISTER_COMPONENT(EquipToolPage)

}
