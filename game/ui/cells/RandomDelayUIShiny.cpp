// Beside a picture: light passes over it now and then, as long as its fun mode is open.
#include "engine/base/Clock.h"
#include "engine/canvas/Image.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/core/util/Random.h"
#include "game/data/keepers/FunPlayDataKeeper.h"

using namespace engine;

namespace game {

namespace {

class RandomDelayUIShiny final : public Component {
public:
    COMPONENT_FIELDS()
    void OnEnable() override { Wait(); }
    void OnUpdate() override {
        const FunPlayInfo* info = Module<FunPlayDataKeeper>::Instance()->GetFunPlayInfo(type);
        if (!info || !info->isOpen) return Wait();
        timer += Clock::FrameDelta();
        const double passed = timer - delay;
        if (passed < 0) return;
        Owner().Need<Image>().shine = float(std::min(passed / duration, 1.));
        if (passed >= duration) Wait();
    }

private:
    static constexpr int kSteps = 100;

    void Wait() {
        Owner().Need<Image>().shine = 0;
        timer = 0;
        delay = Lerp(randomDelayRange.x, randomDelayRange.y, float(RandomBelow(kSteps)) / kSteps);
    }

    FunPlayType type{};
    Vec2 randomDelayRange{2, 3}; // seconds
    float duration = 0.6f;
    double timer = 0, delay = 0;
};
DEFINE_FIELDS(RandomDelayUIShiny, type, randomDelayRange, duration)
REGISTER_COMPONENT(RandomDelayUIShiny)

}

}
