// The second side of EquipBallPopup, on which the player pages through all balls: the stars and the points of
// one of them. The popup has the arrows and the buttons.
#pragma once
#include "game/equipment/BallParts.h"
#include "game/ui/framework/widgets/LevelStarView.h"

namespace game {

class EquipBallPaging final : public View {
public:
    // `owned` is the player's ball of this kind, or null. The preview also tells of the top level.
    void Show(const EquipmentData& row, const EquipItem* owned, bool isPreview);

private:
    void ShowPoints(const EquipmentData& row, const EquipItem* owned, bool isPreview);

    Part<LevelStarView> selectStarView{this, "stars"};
    Part<> infoPanel{this, "points"}, inUseGo{this, "inUse"};
    Part<engine::Text> remainPointsTxt{this, "remaining"}, expBallTip{this, "expTip"};
    Part<AttributePoints> descViews[4]{
        {this, "weight"}, {this, "speed"}, {this, "size"}, {this, "trail"}}; // as AttributesOf has them
};

}
