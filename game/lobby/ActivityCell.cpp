/*
 * Keeps the lobby's button in step with ActivityManager. Refresh runs on request and when the
 * countdown ends. It settles first whether the button is seen, then fills in the name and the time
 * left, and picks a ball or a sprite as the prize. The name's pulse is one endless tween, which
 * SwellName starts and SetPaused halts or resumes.
 */
#include "game/lobby/ActivityCell.h"

#include "game/data/GameResManager.h"
#include "game/data/managers/ActivityManager.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ActivityCell)

void ActivityCell::OnCreate() { time->ended.Connect(this, &ActivityCell::Refresh); }

void ActivityCell::Refresh() {
    const ActivityManager& manager = Treasures();
    const ActivityData* current = manager.CurrentActivityData();
    // Comes before the early return, so that the button appears or hides even when there is no
    // current data.
    Owner().SetActive(manager.HasActivitys() && !manager.LeftTime.IsOver());
    if (!current) return;
    const bool isHunt = current->type == EActivityType::FindTreasure;
    name->SetKey(isHunt ? "activity_search_treasure" : "activity_treasure");
    // Refresh may run many times. A second sequence would pull at the same scale as the first.
    if (!swelling.IsAlive()) SwellName();
    time->CountDown(manager.LeftTime);
    // The icon is a ball's id. Without one, the prize is that of the lucky treasure: shards.
    const auto shown = ParseNumber<int>(current->enterIcon);
    ball->Owner().SetActive(shown.has_value());
    prize->Owner().SetActive(!shown);
    if (shown)
        ball->Show(
            [id = *shown](EquipDisplaySceneControl& scene) { scene.SetupCompareBowlingBall(id, true, 1); });
    else if (manager.luckyData && manager.luckyData->award)
        prize->SetSprite(GameResManager::GetFragmentSprite(manager.luckyData->award->itemId));
}

void ActivityCell::SwellName() {
    constexpr float kUpSeconds = 0.5f, kDownSeconds = 0.3f, kRestSeconds = 1;
    // One cycle takes 0.5 + 0.3 + 1 = 1.8 seconds, the last of them at normal size.
    swelling = Sequence::Create(Owner())
                   .Append(Tween::Scale(name->Owner(), {1.2f, 1.2f, 1}, kUpSeconds))
                   .Append(Tween::Scale(name->Owner(), {1, 1, 1}, kDownSeconds))
                   .AppendInterval(kRestSeconds)
                   .SetCycles(Tween::kEndless);
}

void ActivityCell::SetPaused(bool isPaused) {
    if (isPaused)
        swelling.Pause();
    else
        swelling.Resume();
}

void ActivityCell::OnClick() { UIManager::Instance().ShowPopupWindow(EWindow::ActivityWnd); }

}
