// Beside a picture: now and then, light passes over it. A button only shines while it can be pressed, any
// other picture while the fun mode `type` is open.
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
    void Wait(); // for the next time

    engine::Vec2 randomDelayRange{2, 3}; // seconds, from and to
    float duration = 0.6f;               // of one pass
    double timer = 0;                    // seconds since the last pass
    double delay = 0;                    // how many of them it waits
};

}
