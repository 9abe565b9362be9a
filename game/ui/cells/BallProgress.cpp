#include "game/ui/cells/BallProgress.h"

#include "engine/base/Log.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"

namespace game {

REGISTER_COMPONENT(BallProgress)

bool BallProgress::Show(const EquipItem& ball) {
    const auto next = NextLevel(ball);
    const bool isReady = next && ball.exp >= next->exp;
    label->SetText(next ? engine::Concat(ball.exp, "/", next->exp) : LocalizeKey::maxLevel());
    slider->Set(isReady || !next ? 1 : float(ball.exp) / float(next->exp), false);
    fill->SetSprite(isReady ? "fill-green" : "fill-amber");
    return isReady;
}

}
