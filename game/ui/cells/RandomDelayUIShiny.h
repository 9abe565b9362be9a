// Now and then, light passes over the picture beside it: a button that can be pressed, or an open fun mode's.
#pragma once
#include "common/records/Enums.h"
#include "engine/scene/Object.h"

namespace game {

class RandomDelayUIShiny final : public engine::Component {
public:
    FunPlayType type{};

    COMPONENT_FIELDS()
    void OnEnable() override { Wait(); }
    void OnUpdate() override;

private:
    void Wait();

    engine::Vec2 randomDelayRange{2, 3}; // seconds
    float duration = 0.6f;
    double timer = 0, delay = 0;
};

}
