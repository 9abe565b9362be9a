#include "common/tables/RewardTables.h"
#include "engine/canvas/Button.h"
#include "game/api/AchievementRoutes.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/openings/SevenRewardWindowData.h"

using namespace engine;

namespace game {

// Offers a reward once more for a video. Whoever closes it takes the single one.
class SevenRewardPopup final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::Bonus;
    static SevenRewardWindowData Sample() { return {}; }

    void OnUpdate() override { RewardVideo::UpdateButton(*watchAdBtn); }
    void OnBack() override { Take(false); }

private:
    static constexpr auto kChannel = EVideoChannel::sevenday_reward_video;

    void OnEnterBegin(const std::any& opened) override {
        if (const auto* data = OpenedWith<SevenRewardWindowData>(opened)) offer = *data;
        RewardVideo::Offer(kChannel);
        for (EquipItemView* cell : rewards->AllInChildren<EquipItemView>(true)) cell->SetNewItem(Reward());
    }

    static Item ItemOf(EItemType type, int numOrId) {
        const bool isMoney = type == EItemType::Coin || type == EItemType::Cash;
        return {.id = numOrId, .type = type, .num = isMoney ? numOrId : 1};
    }
    Item Reward() const {
        if (offer.achieveData) return ItemOf(offer.achieveData->rewardType, offer.achieveData->rewardNum);
        const SevenDayInfo* days = Module<BonusWheelDataKeeper>::Instance()->GetSevenDayInfo();
        const bool isKnown = days && std::size_t(days->currentIndex) < days->sevenRewardIds.size();
        const auto* row =
            isKnown ? FindRow<SevenRewardData>(days->sevenRewardIds[std::size_t(days->currentIndex)])
                    : nullptr;
        return row ? ItemOf(row->rewardType, row->numOrId) : Item{};
    }

    void OnWatchAd() {
        RewardVideo::Watch(kChannel, this, WhileShown(&SevenRewardPopup::OnWatched));
        if (offer.type == DoubleRewardType::Achievement) GAHelper::DesignEvent("achievement_double_video");
    }
    void OnWatched() { Take(true); }

    void Take(bool isWatchAd) {
        if (offer.type == DoubleRewardType::SevenReward) {
            Close();
            if (Module<BonusWheelDataKeeper>::Instance()->IsSevenDayRewardAvailable())
                SignalMgr::Raise<EGameEvent::GetSevenDayReward>(isWatchAd);
            return;
        }
        if (!offer.achieveData) return Close();
        const auto renew = [this] { // taken on another device, or never reached
            Close();
            Module<AchievementDataKeeper>::Instance()->CheckSyncAchievement();
        };
        Request([id = offer.achieveData->id, isWatchAd](
                    auto reply) { return NetworkManager::GetAchievementReward(id, isWatchAd, reply); },
                &SevenRewardPopup::OnGetAchievementRewardResponse, {.answer = GameUtil::IfRefused(renew)});
    }
    void OnGetAchievementRewardResponse(const std::vector<RewardItem>& rewardItems) {
        Close();
        UIManager::Instance().ShowReward(rewardItems, {});
        RaiseMoneyChanged();
        SignalMgr::Raise<EGameEvent::UpdateAchievement>();
    }

    Part<> rewards{this, "rewards"};
    Part<Button> watchAdBtn{this, "watch", &SevenRewardPopup::OnWatchAd};
    SevenRewardWindowData offer;
};
REGISTER_WINDOW(SevenRewardPopup, SevenRewardPopup, Popup, "Popup/SevenRewardPopup",
                "七日奖励看广告加倍弹窗界面")

}
