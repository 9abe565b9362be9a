/*
 * Fills a grid with pooled cells and runs one sequence at a time on them. ShowRewards builds the
 * cells and lets them appear in turn; OnPanelClick ends that sequence and starts the flight or
 * leaves. Leave hides the view before it calls back, and hiding kills the sequence through
 * OnDisable.
 */
#include "game/ui/cells/CompoundView.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/LayoutGroup.h"
#include "game/core/audio/AudioManager.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/PoolManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(CompoundView)

namespace {
constexpr const char* kCell = "Cell/EquipItem";
}

void CompoundView::ShowRewards(const std::vector<RewardItem>& rewards, RectTransform* newTarget) {
    constexpr float kAppear = 0.2f;
    // The old sequence works on cells that go back to the pool below, so it ends first.
    sequence.Kill();
    Owner().SetActive(true);
    target = newTarget;
    for (auto& item : items)
        if (item) PoolManager::Instance().RemoveItemFromPool(kCell, *item);
    items.clear();
    Arrange(int(rewards.size()));
    sequence = Sequence::Create(*this);
    for (const RewardItem& reward : rewards) {
        Object* item = PoolManager::Instance().AddItemFromPool(kCell, &Owner());
        if (!item) continue;
        items.push_back(*item);
        // Cells come from a pool and may still have the small size of an earlier flight.
        item->SetLocalScale({1, 1, 1});
        item->Need<EquipItemView>().SetNewRewardItem(reward);
        auto& group = item->Need<CanvasGroup>();
        group.alpha = 0;
        sequence.Append(Tween::Fade(group, 1, kAppear));
        sequence.Join(Tween::Scale(*item, Vec3{1, 1, 1} * 0.7f, kAppear).SetFrom().SetEase(Ease::OutBack));
    }
    AudioManager::Instance().PlayEffect(AudioEnum::commonReward);
}

// In even rows, smaller when there are many.
void CompoundView::Arrange(int count) {
    constexpr int kFewest = 3, kUnscaled = 4; // columns
    // The smallest square that holds them all, from 3 columns up: 10 rewards take 4 columns at
    // full size, 17 take 5 at a scale of 0.8.
    int columns = kFewest;
    while (columns * columns < count) columns++;
    Owner().SetLocalScale(Vec3{1, 1, 1} * std::min(float(kUnscaled) / float(columns), 1.f));
    // Evens out the rows: 4 rewards need 2 rows of 3, so each row gets 2. The lower limits keep an
    // empty list from dividing by 0.
    const int rows = std::max(1, (count + columns - 1) / columns); // with as many in each as fit evenly
    Owner().Need<LayoutGroup>().columns = std::max(1, (count + rows - 1) / rows);
    Owner().rect->MarkLayout();
}

void CompoundView::OnPanelClick(std::function<void()> callBack, std::function<void(float seconds)> flies) {
    constexpr float kGather = 0.2f, kRest = 1.5f, kFly = 1; // seconds
    constexpr float kSizeAtTarget = 0.2f;
    sequence.Kill(true); // goes to its end at once: a flight arrives, and the view leaves
    // If that end was a flight's, Leave has already hidden the view and called back; going on
    // would call back twice.
    if (!Owner().IsActiveSelf()) return;
    // Without a target or a last cell there is no flight, and flies isn't called.
    if (!target || items.empty() || !items.back()) return Leave(callBack);
    Object& last = *items.back();
    sequence = Sequence::Create(*this);
    for (auto& item : items)
        if (item) sequence.Join(Tween::MoveLocal(*item, {}, kGather));
    sequence.Append(Guarded(this, &CompoundView::HideAllButLast));
    sequence.AppendInterval(kRest);
    sequence.Append([flies] { flies(kFly); });
    sequence.Append(Tween::Move(last, target->Owner().Position(), kFly));
    sequence.Join(Tween::Scale(last, Vec3{1, 1, 1} * kSizeAtTarget, kFly));
    sequence.OnComplete(Guarded(this, [this, callBack] { Leave(callBack); }));
}

void CompoundView::HideAllButLast() {
    // Written as i + 1 because size() - 1 would wrap around for an empty list.
    for (std::size_t i = 0; i + 1 < items.size(); i++)
        if (items[i]) items[i]->SetActive(false);
}

void CompoundView::Leave(const std::function<void()>& callBack) {
    Owner().SetActive(false);
    callBack();
}

}
