#include "common/records/CommonRecords.h"
#include "common/rules/FreeGifts.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/api/BonusRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/util/Random.h"
#include "game/data/managers/GAHelper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

// After a free gift of cash, players can have some more for a video, and then once again for another one.
// The amount runs like a reel until it stops.
class BonusDoubleCashPopup final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Bonus;

    void OnUpdate() override {
        const bool isReady = RewardVideo::IsReady();
        adBtn->SetInteractable(isReady);
        adBtnTxt->SetKey(isReady ? "get_reward" : "preparing");
    }

private:
    static constexpr auto kChannel = EVideoChannel::bonus_double_cash;
    int CurCash() const { return ExtraCash(step, Perks().IsSubscription()); }

    void OnEnterBegin(const std::any&) override {
        subscribed =
            SignalMgr::Subscribe<EGameEvent::SubscriptionSyncData>(this, &BonusDoubleCashPopup::RefreshView);
        step = 1;
        RefreshView();
        RewardVideo::Offer(kChannel);
    }
    void OnLeaveBegin() override { subscribed.Reset(); }

    void RefreshView() {
        rolling.Stop();
        rolling = StartTask(*this, TextAnimation());
    }
    Task TextAnimation() {
        constexpr int kNumbers = 50, kBlinks = 5;
        constexpr double kNumberSeconds = 0.05, kBlinkSeconds = 0.1;
        cashTxt->Owner().SetActive(true);
        for (int i = 0; i < kNumbers; i++) {
            cashTxt->SetText(GameUtil::GetCountString(1 + RandomBelow(9)));
            co_await Seconds(kNumberSeconds);
        }
        cashTxt->SetText(GameUtil::GetCountString(CurCash()));
        for (int i = 0; i < kBlinks; i++) {
            cashTxt->Owner().SetActive(i % 2 == 1);
            co_await Seconds(kBlinkSeconds);
        }
        cashTxt->Owner().SetActive(true);
    }

    void OnWatchAd() { RewardVideo::Watch(kChannel, this, WhileShown(&BonusDoubleCashPopup::OnWatched)); }
    void OnWatched() {
        Request([cash = CurCash()](auto reply) { return NetworkManager::GetBonusDoubleReward(cash, reply); },
                &BonusDoubleCashPopup::OnGetDoubleReward);
    }
    void OnGetDoubleReward(const std::optional<RewardItem>& reward) {
        if (reward) UIManager::Instance().ShowReward(*reward);
        RaiseMoneyChanged();
        if (step == kExtraCashSteps) {
            GAHelper::DesignEvent("cash3_video");
            return Close();
        }
        GAHelper::DesignEvent("cash2_video");
        step++;
        RefreshView();
    }

    Part<Text> cashTxt{this, "cash"}, adBtnTxt{this, "watch"};
    Part<Button> adBtn{this, "watch", &BonusDoubleCashPopup::OnWatchAd};
    int step = 1; // which video it is; see ExtraCash
    TaskHandle rolling;
    engine::Connection subscribed; // subscribers get more
};
REGISTER_WINDOW(BonusDoubleCash, BonusDoubleCashPopup, Popup, "Popup/BonusDoubleCash", "奖励双倍钞票界面")

}
