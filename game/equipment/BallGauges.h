// The gauges beside the ball in EquipBallPopup: how long the aim line is, and how fast the ball. Each also
// shows what the next level adds.
#pragma once
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "game/ui/framework/View.h"

namespace game {

struct EquipAttributeInfo;

class BallGauges final : public View {
public:
    enum class Level { Now, Top };
    void Show(const EquipAttributeInfo& info, Level level);
    void Grow(const EquipAttributeInfo& info); // they move to a level that was just reached
    void ShowEmpty();                          // for balls that are never thrown

private:
    struct Values { // from 0 to 1
        float trailNext = 0, trail = 0, speedNext = 0, speed = 0;
    };
    static Values ValuesOf(const EquipAttributeInfo& info, Level level);
    void MoveTo(const Values& to, float seconds); // 0: at once

    Part<engine::Image> arcLine1{this, "aimNext"}, arcLine2{this, "aimNow"};
    Part<engine::Slider> strengthLine1{this, "speedNext"}, strengthLine2{this, "speedNow"};
};

}
