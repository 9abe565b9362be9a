// Parts of EquipBallPopup.
#pragma once
#include "engine/canvas/Slider.h"
#include "game/equipment/BallParts.h"
#include "game/ui/framework/widgets/LevelStarView.h"

namespace game {

// The gauges beside the ball: how long the aim line is, and how fast the ball; each also with what the next
// level adds.
class BallGauges final : public View {
public:
    enum class Level { Now, Top };
    void Show(const EquipAttributeInfo& info, Level level) { MoveTo(ValuesOf(info, level), 0); }
    void Grow(const EquipAttributeInfo& info) { MoveTo(ValuesOf(info, Level::Now), 0.35f); } // to a new level
    void ShowEmpty() { MoveTo({}, 0); } // for balls that are never thrown

private:
    struct Values { // from 0 to 1
        float trailNext = 0, trail = 0, speedNext = 0, speed = 0;
    };
    static Values ValuesOf(const EquipAttributeInfo& info, Level level);
    void MoveTo(const Values& to, float seconds); // 0: at once

    Part<engine::Image> arcLine1{this, "aimNext"}, arcLine2{this, "aimNow"};
    Part<engine::Slider> strengthLine1{this, "speedNext"}, strengthLine2{this, "speedNow"};
};

// The popup's second side, on which the player pages through all balls: the stars and the points of one of
// them. The popup has the arrows and the buttons.
class EquipBallPaging final : public View {
public:
    // `owned` is the player's ball of this kind, or null. The preview also tells of the top level.
    void Show(const EquipmentData& row, const EquipItem* owned, bool isPreview);

private:
    void ShowPoints(const EquipAttributeInfo& info, bool isPreview);

    Part<LevelStarView> selectStarView{this, "stars"};
    Part<> infoPanel{this, "points"}, inUseGo{this, "inUse"};
    Part<engine::Text> remainPointsTxt{this, "remaining"}, expBallTip{this, "expTip"};
    Part<AttributePoints> descViews[4]{
        {this, "weight"}, {this, "speed"}, {this, "size"}, {this, "trail"}}; // as AttributesOf has them
};

}
