// The gifts of seven days, in the bonus window (BonusWindow.cpp), which takes them: a card for each, and a
// large one for the last if that is a ball.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/LevelStarView.h"

namespace game {

class SevenDayRewardItemView final : public View {
public:
    void SetSevenDayConfigId(int id, int dayIndex); // id: a SevenRewardData; the first day is 0

private:
    void OnClick();
    void ShowReward(int id);
    void Show(const engine::Assets::Sprite& picture, const std::string& number, float scale = 1);

    Part<engine::Text> dayTxt{this, "day"}, numTxt{this, "number"};
    Part<engine::Image> icon{this, "icon"};
    Part<> maskGo{this, "taken"};
    Part<engine::Button> itemBtn{this, ".", &SevenDayRewardItemView::OnClick};
};

class SevenDayRewardEquipView final : public View {
public:
    void SetSevenDayEquip(const EquipmentData& row);

private:
    Part<engine::Text> dayTxt{this, "day"}, equipNameTxt{this, "name"}, coinAddTxt{this, "coins"},
        crestTxt{this, "crest"};
    Part<engine::Image> equipIcon{this, "icon"}, equipCard{this, "crest"}, qualityBackground{this, "back"};
    Part<LevelStarView> levelStartView{this, "stars"};
    Part<> attributes{this, "attributes"}, coinLine{this, "coinLine"}, maskGo{this, "taken"};
};

}
