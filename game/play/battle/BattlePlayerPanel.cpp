#include "game/play/battle/BattlePlayerPanel.h"

#include "engine/tween/Tween.h"
#include "game/ui/framework/widgets/PlayerBadge.h"

namespace game {

REGISTER_COMPONENT(BattlePlayerPanel)

void BattlePlayerPanel::SetPlayer(const PlayerInfo& player) {
    Owner().Need<PlayerBadge>().SetPlayer(player);
    HideCountdown();
    SetTotal(0);
}

void BattlePlayerPanel::SetTotal(int score) {
    constexpr float kLarge = 1.6f, kSeconds = 0.3f;
    const std::string text = std::to_string(score);
    if (total->Shown() == text) return;
    total->SetText(text);
    engine::Tween::KillAll(total->Owner());
    total->Owner().SetLocalScale({kLarge, kLarge, 1});
    engine::Tween::Scale(total->Owner(), {1, 1, 1}, kSeconds).SetEase(engine::Ease::OutBack);
}

void BattlePlayerPanel::SetCountdown(float ratio) {
    countdown->Owner().SetActive(true);
    countdown->fill = ratio;
}

}
