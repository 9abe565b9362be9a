// Beside a picture: now and then, light passes over it. If it is a button, only while that can be pressed;
// else it is that of a fun mode, and shines while the mode is open.
#pragma once
#include "common/records/Enums.h"
#include "engine/scene/Object.h"

namespace game {

class RandomDelayUIShiny final : public engine::Component {
public:
    FunPlayType type{}; // that mode

    COMPONENT_FIELDS()
    void OnEnable() override { Wait(); }
    void OnUpdate() override;

private:
    void Wait(); // for the next time

    engine::Vec2 randomDelayRange{2, 3}; // seconds, from and to
    float duration = 0.6f;               // of one pass
    double timer = 0;                    // seconds that it has waited and shone
    double delay = 0;                    // so many of them it waits
};

}
