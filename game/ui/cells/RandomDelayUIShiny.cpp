#include "game/ui/cells/RandomDelayUIShiny.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Control.h"
#include "engine/canvas/Image.h"
#include "game/core/service/Module.h"
#include "game/core/util/Random.h"
#include "game/data/keepers/FunPlayDataKeeper.h"

using namespace engine;

namespace game {

DEFINE_FIELDS(RandomDelayUIShiny, type, randomDelayRange, duration)
REGISTER_COMPONENT(RandomDelayUIShiny)

// The keeper is there for all who see fun modes.
static bool MayShine(const Object& picture, FunPlayType type) {
    if (const Control* button = picture.rect->control) return button->IsInteractable();
    const FunPlayInfo* info = Module<FunPlayDataKeeper>::Instance()->GetFunPlayInfo(type);
    return info && info->isOpen;
}

void RandomDelayUIShiny::OnUpdate() {
    if (!MayShine(Owner(), type)) return Wait();
    timer += Clock::FrameDelta();
    const double passed = timer - delay;
    if (passed < 0) return;
    Owner().Need<Image>().shine = float(std::min(passed / duration, 1.));
    if (passed >= duration) Wait();
}

void RandomDelayUIShiny::Wait() {
    constexpr int kSteps = 100; // between the shortest and the longest delay
    Owner().Need<Image>().shine = 0;
    timer = 0;
    delay = randomDelayRange.x;
    if (randomDelayRange.y > delay)
        delay = Lerp(randomDelayRange.x, randomDelayRange.y, float(RandomBelow(kSteps)) / kSteps);
}

}
