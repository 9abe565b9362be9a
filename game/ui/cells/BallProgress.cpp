#include "game/ui/cells/BallProgress.h"

#include "engine/base/Log.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"

namespace game {

REGISTER_COMPONENT(BallProgress)

void BallProgress::ShowLevel(const EquipItem& ball) {
    const auto next = NextLevel(ball);
    next ? Show(ball.exp, next->exp) : ShowFull();
}

void BallProgress::ShowStep(const EquipItem& ball) {
    const auto next = NextStep(ball);
    next ? Show(next->has, next->needs) : ShowFull();
}

void BallProgress::ShowEmpty(const EquipmentData& row) {
    Show(0, row.lvlupNum.empty() ? 0 : row.lvlupNum[0]);
    slider->Set(0, false);
}

void BallProgress::ShowFull() {
    Show(1, 1);
    label->SetText(LocalizeKey::maxLevel());
}

void BallProgress::Show(int has, int needs) {
    label->SetText(engine::Concat(has, "/", needs));
    slider->Set(has >= needs ? 1 : float(has) / float(needs), false);
    fill->SetSprite(has >= needs ? "fill-green" : "fill-amber");
}

}
