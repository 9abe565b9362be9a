// The cell that shows a ball, a set of pins, a reward or any other item.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class EquipItemView final : public View {
public:
    void SetNewRewardItem(const RewardItem& reward);
    void SetNewItem(const Item& item);
    void SetNewEquipmentData(const EquipmentData* row); // nothing for null
    void SetNum(int num);
    void ShowTopInfo(); // what kind of ball it is

private:
    void Show(const engine::Assets::Sprite& picture, std::string name, std::string num, int quality);

    Part<engine::Image> card{this, "."}, crest{this, "crest"}, icon{this, "icon"};
    Part<engine::Text> crestTxt{this, "crest"}, nameTxt{this, "name"}, numTxt{this, "num"},
        ballTypeTxt{this, "type"};
    const EquipmentData* equipConfig = nullptr;
};

}
