#include "game/match/CardOpening.h"

#include "engine/scene/Task.h"
#include "game/api/MatchRoutes.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICostButton.h"
#include "game/ui/guide/Guide.h"

namespace game::CardOpening {

namespace {

CostType CurrencyOf(const MatchRewardCostData& cost) {
    return cost.openType == ECardOpenType::Cash ? CostType::Cash : CostType::Coin;
}
bool IsAffordable(const MatchRewardCostData& cost) {
    return GameUtil::CheckCurrency(CurrencyOf(cost), cost.openCost);
}

}

void Sell(UICostButton& button, const MatchRewardCostData& cost, std::function<void()> open) {
    button.Sell({CurrencyOf(cost), cost.openCost}, LocalizeKey::Get("card_pay"), std::move(open));
}

bool CanPay(const MatchRewardCostData& cost) {
    if (cost.openType == ECardOpenType::Free || IsAffordable(cost)) return true;
    const bool isCash = cost.openType == ECardOpenType::Cash;
    GameUtil::TipTrouble(isCash ? EErrorCode::CashNotEnough : EErrorCode::CoinNotEnough);
    return false;
}

void Open(const Try& attempt, std::function<void(const RewardItem&)> opened,
          std::function<void(EErrorCode)> failed) {
    constexpr double kSecondsOfTurn = 0.9; // the player sees the card turn before the reward covers it
    auto send = [attempt](auto reply) {
        return NetworkManager::OpenCard(attempt.cardIndex, attempt.isWatchAd, reply);
    };
    auto answer = [failed = std::move(failed)](EErrorCode code) {
        if (failed) failed(code);
        if (GuideManager::guidingOpenCard) GuideManager::HideGuide(); // it covers what the player is told
        return false;                                                 // the usual message follows
    };
    auto done = [opened = std::move(opened)](const std::optional<RewardItem>& reward) {
        if (!reward) return;
        if (opened) opened(*reward);
        CallAfter(UIManager::Instance(), kSecondsOfTurn,
                  [reward] { UIManager::Instance().ShowReward(*reward); });
    };
    const auto listens = [] { return true; }; // whichever window is open then
    // After a failure, "no" does nothing: a new sign-in, as usual, would lose the cards.
    SendWithRetry(listens, send, done,
                  {.answer = answer, .no = LocalizeKey::Get("cancel"), .noHandler = [] {}}, attempt.number);
}

void Watch(std::function<void()> then) {
    GAHelper::DesignEvent("arena_video");
    RewardVideo::Play(EVideoChannel::arena_video, [=] {
        MoPubAdManager::AddAdRemainCount(); // cards have a limit of their own
        then();
    });
}

}
