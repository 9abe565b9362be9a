#include "game/play/battle/BallLabels.h"

#include "common/records/CommonRecords.h"
#include "engine/canvas/RectTransform.h"
#include "engine/tween/Tween.h"

namespace game {

REGISTER_COMPONENT(BallLabels)

void ShowChooseTip(engine::Object& words) {
    constexpr float kTop = -100, kBottom = -125;
    words.SetActive(true);
    words.rect->SetAnchoredPosition({0, kTop});
    engine::Tween::KillAll(words);
    engine::Tween::Anchored(*words.rect, {engine::kKeep, kBottom}, 1)
        .SetCycles(engine::Tween::kEndless, engine::CycleMode::Yoyo);
}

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
    for (std::size_t i = 0; i < std::min({labels.size(), items.size(), balls.size()}); i++)
        labels[i]->TrackBall(items[i], *balls[i]);
}

}
