// What OpenBoxWindow says below a reward that has just come out of a chest: how good a ball is, what a
// material is for, or how the player's coins or cash grow.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

engine::Color ClassColour(const RewardItem& reward); // the light behind it; that of class S for money

class RewardFacts final : public View {
public:
    void Show(const RewardItem& reward, float delay); // seconds until it appears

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
