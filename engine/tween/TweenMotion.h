// What a tween moves. Internal to the tweens.
#pragma once
#include "engine/tween/Tween.h"

namespace engine::detail {

class TweenMotion {
public:
    virtual ~TweenMotion() = default;
    virtual void Begin(Entity& /*target*/) {} // notes where the target is; once, before the first Show
    // 0 is the start, 1 the end; some eases and incremental cycles go beyond. Quiet: without calls.
    virtual void Show(Entity& target, double amount, bool isQuiet) = 0;
    virtual void Restart(Entity& target) { Show(target, 0, true); }
};

}
