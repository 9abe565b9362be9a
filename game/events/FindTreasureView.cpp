/*
 * Shows a ring of prizes and plays out what a paid draw has won. One task at a time moves the
 * light, idle or for a draw, and each goes on from the shared `current`. A tap passes through Draw
 * to `draw`; the answer returns by PlayAwardStart, which sets IsFindAwardAnim and keeps the
 * rewards in `awards` until PlayAwardEnd clears both and shows them.
 */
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
    // RefreshView is for times without a draw: stopping the run of a draw here would keep it from
    // reaching PlayAwardEnd, and IsFindAwardAnim would stay set.
    light.Stop();
    light = StartTask(*this, OnFindAnim());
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
    // Kept for the answer: PlayAwardStart and PlayAwardEnd choose by it what to show.
    isTen = count > 1;
    draw(count);
}

// ---- showing a draw

void FindTreasureView::PlayAwardStart(std::vector<RewardItem> rewards) {
    ActivityManager& manager = Treasures();
    awards = std::move(rewards);
    // Set even if nothing can be shown, since PlayAwardEnd does nothing without it.
    manager.IsFindAwardAnim = true;
    const bool isOnRing = manager.FindIndex >= 0 && manager.FindIndex < int(nodes.size());
    const bool canBeShown = Owner().IsActive() && (isTen || isOnRing);
    if (!canBeShown) return PlayAwardEnd();
    for (TreasureNode* node : nodes) {
        // The idle light has counted here too, and ShowOne needs its laps counted from zero.
        node->mCount = 0;
        if (isTen) node->ClearSelectAnim();
    }
    manager.FindRandomCircleCount = 2 + RandomBelow(3);
    manager.FindRandomCount = 2 + RandomBelow(2);
    light.Stop();
    if (isTen) {
        light = StartTask(*this, ShowTen());
    } else {
        GameLog::Log(LOG_ACTIVITY, "FindRandomCircleCount:", manager.FindRandomCircleCount,
                     "FindRandomCount:", manager.FindRandomCount);
        light = StartTask(*this, ShowOne());
    }
}

// Its last step raises ActivityRefresh, by which the window calls RefreshView: the light runs on then.
void FindTreasureView::PlayAwardEnd() {
    ActivityManager* manager = Module<ActivityManager>::Instance(); // null when the player signs in anew
    if (!manager || !manager->IsFindAwardAnim) return;
    // Lowered before the rewards open, so that a second call, as from OnDisable, finds nothing to
    // do.
    manager->IsFindAwardAnim = false;
    const std::vector<RewardItem> won = std::exchange(awards, {});
    if (isTen)
        UIManager::Instance().ShowRewards(won);
    else
        UIManager::Instance().ShowReward(won, {});
    TellOfTreasurePrize();
}

void FindTreasureView::LightUp(double seconds) {
    TreasureNode& node = *nodes.at(std::size_t(current));
    node.SetSelectAnim(float(seconds));
    node.mCount++;
}

Task FindTreasureView::OnFindAnim() {
    constexpr double kSeconds = 0.3;
    // The step comes after the wait: a run stopped meanwhile leaves `current` on the lit place,
    // where the next one begins.
    for (;; GoOn()) {
        LightUp(kSeconds);
        co_await Seconds(kSeconds);
    }
}

// Some fast laps, then on to the prize, the last few places slowly.
Task FindTreasureView::ShowOne() {
    constexpr double kFastSeconds = 0.05, kSlowSeconds = 0.5;
    const int laps = Treasures().FindRandomCircleCount, slowPlaces = Treasures().FindRandomCount;
    const int prize = Treasures().FindIndex, all = int(nodes.size());
    for (;; GoOn()) {
        // Adding `all` keeps the remainder from being negative: from 8 to 1 among 10 places it is
        // (1 - 8 + 10) % 10 = 3.
        const int left = (prize - current + all) % all; // places to the prize
        // mCount is read before LightUp raises it. With 2 laps and 2 slow places, from place 8 of
        // 10 to prize 1, three rounds run fast, then 8 and 9 too, and 0 and 1 are slow.
        const bool isSlow = nodes[std::size_t(current)]->mCount > laps && left < slowPlaces;
        const double seconds = isSlow ? kSlowSeconds : kFastSeconds;
        LightUp(seconds);
        co_await Seconds(seconds);
        // Leaving here skips GoOn, so the light stays on the prize.
        if (isSlow && left == 0) break;
    }
    co_await nodes[std::size_t(current)]->Flash(0.2f, 3);
    PlayAwardEnd();
}

// The prizes light up group by group, and then three times all at once.
Task FindTreasureView::ShowTen() {
    constexpr float kPartSeconds = 0.3f;
    using enum TreasureNode::Group;
    // `current` isn't touched, so the idle light later goes on from its old place.
    for (const auto group : {Front, Mid, Behind, All, All, All}) {
        for (TreasureNode* node : nodes)
            if (group == All || node->type == group) node->SetSelectAnim(kPartSeconds);
        co_await Seconds(kPartSeconds);
        co_await NextFrame();
    }
    PlayAwardEnd();
}

}
