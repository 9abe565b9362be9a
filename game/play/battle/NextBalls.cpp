#include "game/play/battle/NextBalls.h"

#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Text.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/play/battle/BallInfoTracker.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(NextBalls)

void NextBalls::OnEnable() {
    panel->Owner().SetActive(false);
    subscriptions.Add<EGameEvent::PlayerRoundEnter>(this, &NextBalls::OnPlayerRoundEnter);
}

void NextBalls::OnPlayerRoundEnter(EPlayer player) { player == EPlayer::RemotePlayer ? Show() : Leave(); }

void NextBalls::Show() {
    Tween::KillAll(*panel);
    panel->alpha = 1;
    panel->interactable = true;
    panel->Owner().SetActive(true);
    const std::vector<EquipItem>& balls = Match().playerUseBallList();
    int place = 0;
    for (Button* button : {first.Get(), second.Get(), third.Get()}) {
        const EquipItem* item = place < int(balls.size()) ? &balls[std::size_t(place++)] : nullptr;
        const auto* row = item ? FindRow<EquipmentData>(item->id) : nullptr;
        Object& cell = button->Owner();
        cell.SetActive(row);
        if (!row) continue;
        cell.FindDeep("picture")->Need<Image>().SetSprite(GameResManager::GetEquipSprite(row->id));
        cell.FindDeep("name")->Need<Text>().SetKey(row->name);
        cell.FindDeep("benefit")->Need<Text>().SetKey(BallInfoTracker::StrengthOf(*item).benefit);
    }
    Mark(Match().nextBall);
}

// It makes way for the names of the balls behind at once, but a finger that comes a little late must not pull
// at them.
void NextBalls::Leave() {
    constexpr float kFade = 0.15f, kLate = 0.8f;
    if (!panel->IsActive() || !std::exchange(panel->interactable, false)) return;
    Tween::Fade(*panel, 0, kFade);
    CallAfter(*this, kLate, [this] { panel->Owner().SetActive(panel->interactable); });
}

void NextBalls::Mark(std::optional<int> picked) {
    Match().nextBall = picked;
    int place = 0;
    for (Button* button : {first.Get(), second.Get(), third.Get()})
        button->Owner().FindDeep("picked")->SetActive(picked == place++);
}

}
