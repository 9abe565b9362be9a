#include "game/events/FindTreasureView.h"

#include "game/core/log/GameLog.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Random.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/CountdownLabel.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(FindTreasureView)

namespace {

// Seconds for a step of the light.
constexpr double kIdle = 0.3, kFast = 0.05, kSlow = 0.5;

}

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
    one->Sell({CostType::Cash, data->basicCost}, LocalizeKey::Get("treasure_try_one"),
              [this, cost = data->basicCost] { Draw(1, cost); });
    ten->Sell({CostType::Cash, data->premimCost}, LocalizeKey::Get("treasure_try_ten"),
              [this, cost = data->premimCost] { Draw(10, cost); });
    for (UICostButton* button : {one.Get(), ten.Get()}) {
        button->ends = Treasures().LeftTime;
        button->remark = [] {
            const double left = Treasures().LeftTime.Left();
            return LocalizeKey::Format("treasure_luck_ends", FormatCountdown(CountdownFormat::Short, left));
        };
    }
    for (std::size_t i = 0; i < std::min(nodes.size(), data->items.size()); i++)
        nodes[i]->Show(data->items[i]);
    luck->Set(data->luckValue / 100);
    progress->SetText(Concat(std::lround(data->luckValue), "%"));
    full->SetActive(data->luckValue >= 100);
    if (const auto id = ParseNumber<int>(data->enterIcon))
        ball->Show(
            [id = *id](EquipDisplaySceneControl& scene) { scene.SetupGiftBagBowlingBall(id, true, 1.2f); });
    stepping.Stop();
    stepping = StartTask(*this, OnFindAnim());
}

void FindTreasureView::Draw(int count, int cost) {
    if (Treasures().IsFindAwardAnim) return;
    if (Module<UserInfoKeeper>::Instance()->cash < cost) return UIManager::Instance().ShowLackCashPopup();
    isTen = count > 1;
    draw(count);
}

// ---- a draw

void FindTreasureView::PlayAwardStart(std::vector<RewardItem> rewards) {
    ActivityManager& manager = Treasures();
    awards = std::move(rewards);
    manager.IsFindAwardAnim = true;
    const bool isThere = manager.FindIndex >= 0 && manager.FindIndex < int(nodes.size());
    if (!Owner().IsActive() || (!isTen && !isThere)) return PlayAwardEnd();
    for (TreasureNode* node : nodes) {
        node->mCount = 0;
        if (isTen) node->ClearSelectAnim();
    }
    manager.FindRandomCircleCount = 2 + RandomBelow(3);
    manager.FindRandomCount = 2 + RandomBelow(2);
    if (!isTen)
        GameLog::Log(LOG_ACTIVITY, "FindRandomCircleCount:", manager.FindRandomCircleCount,
                     "FindRandomCount:", manager.FindRandomCount);
    stepping.Stop(); // at its next step already
    stepping = StartTask(*this, OnFindAnim());
}

void FindTreasureView::PlayAwardEnd() {
    if (!Module<ActivityManager>::Instance() || !std::exchange(Treasures().IsFindAwardAnim, false)) return;
    const std::vector<RewardItem> won = std::exchange(awards, {});
    isTen ? UIManager::Instance().ShowRewards(won) : UIManager::Instance().ShowReward(won, {});
    RaiseMoneyChanged();
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    SignalMgr::Raise<EGameEvent::OnBallLevelUp>();
    SignalMgr::Raise<EGameEvent::ActivityRefresh>();
}

// Some fast laps, and then slower over the last places before the prize.
double FindTreasureView::StepTime(const TreasureNode& node, int place) const {
    const ActivityManager& manager = Treasures();
    if (!manager.IsFindAwardAnim) return kIdle;
    if (node.mCount <= manager.FindRandomCircleCount) return kFast;
    const int all = int(nodes.size());
    const int left = (manager.FindIndex - place + all) % all;
    return left < manager.FindRandomCount ? kSlow : kFast;
}

Task FindTreasureView::OnFindAnim() {
    for (;; current = (current + 1) % int(nodes.size())) {
        if (Treasures().IsFindAwardAnim && isTen) {
            co_await ShowTen();
            co_return PlayAwardEnd(); // which begins anew
        }
        TreasureNode& node = *nodes[std::size_t(current)];
        const double seconds = StepTime(node, current);
        const bool isThere = seconds == kSlow && current == Treasures().FindIndex;
        node.SetSelectAnim(float(seconds));
        node.mCount++;
        co_await Seconds(seconds);
        if (!isThere) continue;
        co_await node.Flash(0.2f, 3);
        co_return PlayAwardEnd();
    }
}

Task FindTreasureView::ShowTen() {
    constexpr float kPart = 0.3f;
    using enum TreasureNode::Group;
    for (const auto group : {Front, Mid, Behind, All, All, All}) {
        for (TreasureNode* node : nodes)
            if (group == All || node->type == group) node->SetSelectAnim(kPart);
        co_await Seconds(kPart);
        co_await NextFrame();
    }
}

}
