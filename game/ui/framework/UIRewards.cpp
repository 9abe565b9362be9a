// The part of UIManager that shows rewards: ShowReward one after another, ShowRewards all at once.
#include "common/tables/RewardTables.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"
#include "game/ui/openings/ShopWindowData.h"

using namespace engine;

namespace game {

void UIManager::ShowReward(const std::vector<RewardItem>& list, std::function<void()> done) {
    if (IsLaneInFront()) return QueueGains([=] { Instance().ShowReward(list, done); });
    rewards->ShowReward(list, std::move(done));
}
void UIManager::ShowReward(const RewardItem& ball, RectTransform& target) {
    const bool isBall = ball.type == ERewardItemType::Equip; // else it came in place of one at its top level
    if (!isBall || IsLaneInFront()) return ShowReward(ball);
    rewards->ShowBall(ball, target);
}
void UIManager::ShowRewards(const std::vector<RewardItem>& list, RectTransform* target) {
    if (IsLaneInFront()) return QueueGains([=] { Instance().ShowRewards(list); });
    rewards->ShowRewards(list, target);
}
void UIManager::ShowUpgradeEquip(const EquipItem& equipItem) {
    if (IsLaneInFront()) return QueueGains([=] { Instance().ShowUpgradeEquip(equipItem); });
    rewards->ShowUpgradeEquip(equipItem);
}
void UIManager::SetRewardLeaveCall(std::function<void()> leaveCall) {
    rewards->leaveCall = std::move(leaveCall);
}

void UIManager::ShowSevenDayGuideBall() {
    constexpr std::size_t kLastDay = 6; // counted from 0
    const BonusWheelDataKeeper* keeper = Module<BonusWheelDataKeeper>::Instance();
    const SevenDayInfo* days = keeper ? keeper->GetSevenDayInfo() : nullptr;
    const bool isKnown = days && days->sevenRewardIds.size() > kLastDay;
    const auto* reward = isKnown ? FindRow<SevenRewardData>(days->sevenRewardIds[kLastDay]) : nullptr;
    if (reward && reward->rewardType == EItemType::Equip)
        rewards->ShowSevenDayGuideBall(reward->numOrId);
    else
        SignalMgr::Raise<EGameEvent::OnTutorialSevenDayAnimFinish>();
}

void UIManager::ShowBoxReward(const std::vector<BoxItem>& boxes) {
    for (const BoxItem& box : boxes)
        ShowPopupWindow(EWindow::OpenBox, {OpenBoxWindowData{.rewardList = box.items, .boxId = box.id}});
}

}
