#include "game/ui/cells/PurseView.h"

#include "engine/base/Clock.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/cells/ClosedChest.h"
#include "game/ui/cells/UICoinAnimation.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PurseView)
DEFINE_FIELDS(PurseView, isCash)

void PurseView::OnCreate() {
    subscriptions.Add<EGameEvent::CashChanged>(this, &PurseView::Update);
    subscriptions.Add<EGameEvent::CoinChanged>(this, &PurseView::Update);
    Update(true);
}

void PurseView::Update(bool instant) {
    constexpr double kSeconds = 2; // to count, however much it is
    if (!instant && !Player().isMoneyKnown) return;
    target = double(SeenMoney(isCash ? ERewardItemType::Cash : ERewardItemType::Coin));
    if (instant) shown = target;
    speed = (target - shown) / kSeconds;
    if (instant) Show();
}

void PurseView::OnUpdate() {
    if (shown == target || UICoinAnimation::IsOnItsWay(Currency())) return;
    shown += speed * Clock::FrameDelta();
    const bool hasArrived = speed > 0 ? shown > target : shown < target;
    if (hasArrived) shown = target;
    Show();
}

void PurseView::ShowFor(CostType price) {
    Owner().SetActive(price != CostType::CP);
    isCash = price == CostType::Cash;
    Update(true);
}

void PurseView::Show() {
    icon->SetSprite(GameResManager::GetCurrencySprite(Currency()));
    value->SetText(GameUtil::FormatCurrency(std::int64_t(shown)));
}

void PurseView::OnMore() {
    GAHelper::DesignEvent(isCash ? "click_buy_cash" : "click_buy_coin");
    if (isCash)
        UIManager::Instance().GoToCashShop();
    else
        UIManager::Instance().GotoCoinShop();
}

}
