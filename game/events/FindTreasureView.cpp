#include "game/events/FindTreasureView.h"

#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Random.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(FindTreasureView)

void FindTreasureView::OnCreate() {
    for (auto& child : ring->Children()) nodes.push_back(&child->Need<TreasureNode>());
}

void FindTreasureView::OnUpdate() {
    for (UICostButton* button : {one.Get(), ten.Get()})
        button->button->SetInteractable(!Treasures().IsFindAwardAnim);
}

void FindTreasureView::RefreshView() {
    PlayAwardEnd();
    const auto& data = Treasures().findData;
    if (!data) return;
    luckEnds->CountDown(Treasures().LeftTime);
    SetUpButton(*one, 1, data->basicCost, "treasure_try_one");
    SetUpButton(*ten, 10, data->premimCost, "treasure_try_ten");
    for (std::size_t i = 0; i < std::min(nodes.size(), data->items.size()); i++)
        nodes[i]->Show(data->items[i]);
    luck->Set(data->luckValue / 100); // percent: each draw adds some, and the best prize comes with all
    progress->SetText(Concat(std::lround(data->luckValue), "%"));
    full->SetActive(data->luckValue >= 100);
    if (const auto id = ParseNumber<int>(data->enterIcon)) ShowTreasureBall(*ball, *id);
    RunLight();
}

void FindTreasureView::SetUpButton(UICostButton& button, int count, int cost, const char* key) {
    button.Sell({CostType::Cash, cost}, LocalizeKey::Get(key), [this, count, cost] { Draw(count, cost); });
    button.SetEnd(Treasures().LeftTime, [] { // the luck that was gathered is lost then
        const double left = Treasures().LeftTime.Left();
        return LocalizeKey::Format("treasure_luck_ends", FormatCountdown(CountdownFormat::Short, left));
    });
}

void FindTreasureView::Draw(int count, int cost) {
    if (Treasures().IsFindAwardAnim) return;
    if (Player().cash < cost) return UIManager::Instance().ShowLackCashPopup();
    isTen = count > 1;
    draw(count);
}

// ---- showing a draw

void FindTreasureView::PlayAwardStart(std::vector<RewardItem> rewards) {
    ActivityManager& manager = Treasures();
    awards = std::move(rewards);
    manager.IsFindAwardAnim = true;
    const bool isOnRing = manager.FindIndex >= 0 && manager.FindIndex < int(nodes.size());
    const bool canBeShown = Owner().IsActive() && (isTen || isOnRing);
    if (!canBeShown) return PlayAwardEnd();
    for (TreasureNode* node : nodes) {
        node->mCount = 0;
        if (isTen) node->ClearSelectAnim();
    }
    manager.FindRandomCircleCount = 2 + RandomBelow(3);
    manager.FindRandomCount = 2 + RandomBelow(2);
    if (!isTen)
        GameLog::Log(LOG_ACTIVITY, "FindRandomCircleCount:", manager.FindRandomCircleCount,
                     "FindRandomCount:", manager.FindRandomCount);
    RunLight();
}

void FindTreasureView::PlayAwardEnd() {
    ActivityManager* manager = Module<ActivityManager>::Instance(); // null when the player signs in anew
    if (!manager || !manager->IsFindAwardAnim) return;
    manager->IsFindAwardAnim = false;
    const std::vector<RewardItem> won = std::exchange(awards, {});
    if (isTen)
        UIManager::Instance().ShowRewards(won);
    else
        UIManager::Instance().ShowReward(won, {});
    TellOfTreasurePrize();
}

void FindTreasureView::RunLight() {
    light.Stop();
    if (!nodes.empty()) light = StartTask(*this, OnFindAnim());
}

// Goes round and round until a draw has been shown. Its end raises ActivityRefresh, by which the window
// calls RefreshView: then another task takes the place of this one, which has nothing left to do.
Task FindTreasureView::OnFindAnim() {
    for (;; current = (current + 1) % int(nodes.size())) {
        if (Treasures().IsFindAwardAnim && isTen) {
            co_await ShowTen();
            co_return PlayAwardEnd();
        }
        TreasureNode& node = *nodes[std::size_t(current)];
        const Step step = StepAt(current);
        node.SetSelectAnim(float(step.seconds));
        node.mCount++;
        co_await Seconds(step.seconds);
        if (!step.isAtPrize) continue;
        co_await node.Flash(0.2f, 3);
        co_return PlayAwardEnd();
    }
}

// During a draw: some fast laps, and then slower over the last places before the prize.
FindTreasureView::Step FindTreasureView::StepAt(int place) const {
    constexpr double kIdleSeconds = 0.3, kFastSeconds = 0.05, kSlowSeconds = 0.5;
    const ActivityManager& manager = Treasures();
    if (!manager.IsFindAwardAnim) return {kIdleSeconds};
    if (nodes[std::size_t(place)]->mCount <= manager.FindRandomCircleCount) return {kFastSeconds};
    const int all = int(nodes.size());
    const int left = (manager.FindIndex - place + all) % all; // places to the prize
    if (left >= manager.FindRandomCount) return {kFastSeconds};
    return {kSlowSeconds, left == 0};
}

// The prizes light up group by group, and then three times all at once.
Task FindTreasureView::ShowTen() {
    constexpr float kPartSeconds = 0.3f;
    using enum TreasureNode::Group;
    for (const auto group : {Front, Mid, Behind, All, All, All}) {
        for (TreasureNode* node : nodes)
            if (group == All || node->type == group) node->SetSelectAnim(kPartSeconds);
        co_await Seconds(kPartSeconds);
        co_await NextFrame();
    }
}

}
