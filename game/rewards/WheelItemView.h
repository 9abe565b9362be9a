// The ten prizes on a wheel (WheelTableView).
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/RewardTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

Item PrizeOf(const WheelData& row); // as EquipItemView::SetNewItem takes it

class WheelItemView final : public View {
public:
    void SetData(const WheelData& row);

private:
    void Show(const engine::Assets::Sprite& icon, const std::string& name, float scale = 1);

    Part<engine::Image> itemIcon{this, "icon"};
    Part<engine::Text> nameTxt{this, "name"};
};

}
