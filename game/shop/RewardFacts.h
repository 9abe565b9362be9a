// Below a reward that has come out of a chest: how good the ball is, what the material is for, or the purse
// as it fills.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

engine::Color ClassColour(const RewardItem& reward);

class RewardFacts final : public View {
public:
    void Show(const RewardItem& reward, float delay);

private:
    void ShowEquip(const RewardItem& reward);
    void ShowBall(const EquipItem& ball, float coinAdd);
    void ShowMoney(const RewardItem& reward);
    void ShowNote(const std::string& text);

    Part<> ball{this, "ball"}, note{this, "note"}, purse{this, "purse"}, coins{this, "coins"};
    Part<engine::Text> words{this, "words"}, currencyTxt{this, "purse/value"}, coinAdd{this, "coins/value"};
    Part<engine::Text> ballAttrTxts[4]{
        {this, "size/value"}, {this, "weight/value"}, {this, "speed/value"}, {this, "trail/value"}};
    Part<engine::Image> currencyImg{this, "purse/icon"};
};

}
