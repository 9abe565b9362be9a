#include "game/play/battle/BallLabels.h"

#include "common/records/CommonRecords.h"

namespace game {

REGISTER_COMPONENT(BallLabels)

void BallLabels::OnEnable() {
    for (BallInfoTracker* label : Labels()) label->Owner().SetActive(false);
    subscriptions.Add<EGameEvent::ChooseBallEnter>(this, &BallLabels::OnChooseBallEnter);
    subscriptions.Add<EGameEvent::ChooseBallConfirm>(this, &BallLabels::Hide);
}

void BallLabels::Hide() {
    for (BallInfoTracker* label : Labels()) label->Hide();
}

void BallLabels::OnChooseBallEnter(const std::vector<EquipItem>& items,
                                   const std::vector<BowlingBall*>& balls) {
    const auto labels = Labels();
    for (std::size_t i = 0; i < std::min(labels.size(), balls.size()); i++)
        labels[i]->TrackBall(items[i], *balls[i]);
}

}
