// What balls and pins ask of the lane that they are on.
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
    // Of a pin that was touched and is still on the lane.
    virtual bool IsPinFallen(const BowlingPin& pin) const = 0;
    // Not only on its way down: nobody takes it for a standing one any more.
    virtual bool IsPinLying(const BowlingPin& pin) const = 0;

    void OnAwake() override;
};

}
