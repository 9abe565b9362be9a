#include "game/ui/cells/PurseView.h"

#include "engine/base/Clock.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/cells/ClosedChest.h"
#include "game/ui/cells/UICoinAnimation.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/Unseen.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PurseView)
DEFINE_FIELDS(PurseView, isCash)

std::int64_t SeenMoney(ERewardItemType money) {
    const UIManager& ui = UIManager::Instance();
    const auto* chest = dynamic_cast<ClosedChest*>(ui.GetPopupWindow(EWindow::OpenBox));
    std::int64_t seen = money == ERewardItemType::Cash ? Player().cash : Player().coin;
    if (chest) seen -= chest->Holds(money);
    for (const OpenBoxWindowData& next : QueuedChests())
        for (const RewardItem& item : next.rewardList)
            if (item.type == money) seen -= item.num;
    return std::max<std::int64_t>(0, seen);
}

void PurseView::OnCreate() {
    subscriptions.Add<EGameEvent::CashChanged>(this, &PurseView::Follow);
    subscriptions.Add<EGameEvent::CoinChanged>(this, &PurseView::Follow);
    Follow(true);
}

void PurseView::Follow(bool instant) {
    constexpr double kChangeTime = 2; // seconds, however much it is
    if (!instant && !Player().isMoneyKnown) return;
    target = double(SeenMoney(isCash ? ERewardItemType::Cash : ERewardItemType::Coin));
    if (instant) shown = target;
    speed = (target - shown) / kChangeTime;
    if (instant) Show();
}

void PurseView::OnUpdate() {
    if (shown == target || UICoinAnimation::IsOnItsWay(isCash ? CurrencyType::Cash : CurrencyType::Coin))
        return;
    shown += speed * Clock::FrameDelta();
    if (speed > 0 ? shown > target : shown < target) shown = target;
    Show();
}

void PurseView::ShowFor(CostType price) {
    Owner().SetActive(price != CostType::CP);
    isCash = price == CostType::Cash;
    Follow(true);
}

void PurseView::Show() {
    icon->SetSprite(GameResManager::GetCurrencySprite(isCash ? CurrencyType::Cash : CurrencyType::Coin));
    value->SetText(GameUtil::FormatCurrency(std::int64_t(shown)));
}

void PurseView::OnMore() {
    GAHelper::DesignEvent(isCash ? "click_buy_cash" : "click_buy_coin");
    isCash ? UIManager::Instance().GoToCashShop() : UIManager::Instance().GotoCoinShop();
}

}
