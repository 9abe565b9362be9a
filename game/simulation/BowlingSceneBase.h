// What balls and pins ask of the lane that they are on. RegularBowlingScene answers it.
#pragma once
#include "common/lane/LaneGeometry.h"
#include "engine/scene/Object.h"

namespace game {

class BowlingPin;

class BowlingSceneBase : public engine::Component {
public:
    // The loaded lane; null without one.
    static BowlingSceneBase* Instance();

    virtual const LaneAxes& Axes() const = 0;
    // ---- of a pin that was touched, and is still on the lane
    virtual bool IsPinFallen(const BowlingPin& pin) const = 0; // as scores count it
    virtual bool IsPinLying(const BowlingPin& pin) const = 0;  // almost flat: one sees that it doesn't stand

    void OnAwake() override;
};

}
