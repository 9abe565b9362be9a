/*
 * Turns a pair of numbers, has and needs, into a text such as "3/4" and a bar filled to match.
 * Balls take the pair from NextLevel or NextStep; if these return nothing, ShowFull fills the bar
 * and replaces the numbers by a text.
 */
#include "game/ui/cells/BallProgress.h"

#include "engine/base/Log.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"

namespace game {

REGISTER_COMPONENT(BallProgress)

void BallProgress::ShowLevel(const EquipItem& ball) {
    if (const auto next = NextLevel(ball))
        Show(ball.exp, next->exp);
    else
        ShowFull();
}

void BallProgress::ShowStep(const EquipItem& ball) {
    if (const auto next = NextStep(ball))
        Show(next->has, next->needs);
    else
        ShowFull();
}

void BallProgress::ShowEmpty(const EquipmentData& row) {
    Show(0, row.lvlupNum.empty() ? 0 : row.lvlupNum[0]);
    // Show treats 0 of 0 as reached and would fill the bar, so it is set back here.
    slider->Set(0, false); // also without levels
}

void BallProgress::ShowFull() {
    Show(1, 1);
    label->SetText(LocalizeKey::maxLevel());
}

void BallProgress::Show(int has, int needs) {
    const bool isReady = has >= needs;
    label->SetText(engine::Concat(has, "/", needs));
    slider->Set(isReady ? 1 : float(has) / float(needs), false);
    fill->SetSprite(isReady ? "fill-green" : "fill-amber");
}

}
