#include "game/play/battle/BallLabels.h"

#include "common/records/CommonRecords.h"

namespace game {

REGISTER_COMPONENT(BallLabels)

void BallLabels::OnEnable() {
    for (auto* label : {&first, &second, &third}) (*label)->Owner().SetActive(false);
    subscriptions.Add<EGameEvent::ChooseBallEnter>(this, &BallLabels::OnChooseBallEnter);
    subscriptions.Add<EGameEvent::ChooseBallConfirm>(this, &BallLabels::Hide);
}

void BallLabels::Hide() {
    for (auto* label : {&first, &second, &third}) (*label)->Hide();
}

void BallLabels::OnChooseBallEnter(const std::vector<EquipItem>& items,
                                   const std::vector<BowlingBall*>& balls) {
    BallInfoTracker* labels[] = {first.Get(), second.Get(), third.Get()};
    for (std::size_t i = 0; i < std::min(std::size(labels), balls.size()); i++)
        labels[i]->TrackBall(items[i], *balls[i]);
}

}
