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
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/openings/SevenRewardWindowData.h"

using namespace engine;

namespace game {

// Offers to double a reward for a video: the gift of the day, or that of an achievement. Whoever closes it
// takes the plain one.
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

    Item Reward() const {
        if (offer.achieveData) return ItemOf(offer.achieveData->rewardType, offer.achieveData->rewardNum);
        const SevenDayInfo* days = Bonus().GetSevenDayInfo();
        if (!days || std::size_t(days->currentIndex) >= days->sevenRewardIds.size()) return {};
        const auto* row = FindRow<SevenRewardData>(days->sevenRewardIds[std::size_t(days->currentIndex)]);
        return row ? ItemOf(row->rewardType, row->numOrId) : Item{};
    }
    // The tables have one number: the amount of money, or the id of anything else.
    static Item ItemOf(EItemType type, int numOrId) {
        const bool isMoney = type == EItemType::Coin || type == EItemType::Cash;
        return {.id = numOrId, .type = type, .num = isMoney ? numOrId : 1};
    }

    void OnWatchAd() {
        RewardVideo::Watch(kChannel, this, WhileShown(&SevenRewardPopup::OnWatched));
        if (offer.achieveData) GAHelper::DesignEvent("achievement_double_video");
    }
    void OnWatched() { Take(true); }

    void Take(bool isWatchAd) { // doubled after a video
        if (offer.achieveData)
            TakeAchievement(offer.achieveData->id, isWatchAd);
        else
            TakeGiftOfDay(isWatchAd);
    }
    // The bonus window asks the server for it.
    void TakeGiftOfDay(bool isWatchAd) {
        Close();
        if (Bonus().IsSevenDayRewardAvailable()) SignalMgr::Raise<EGameEvent::GetSevenDayReward>(isWatchAd);
    }
    void TakeAchievement(int id, bool isWatchAd) {
        const auto renew = [this] { // another device has taken it, or the server knows of no such success
            Close();
            Achievements().CheckSyncAchievement();
        };
        auto send = [id, isWatchAd](auto reply) {
            return NetworkManager::GetAchievementReward(id, isWatchAd, reply);
        };
        Request(send, &SevenRewardPopup::OnGetAchievementRewardResponse,
                {.answer = GameUtil::IfRefused(renew)});
    }
    void OnGetAchievementRewardResponse(const std::vector<RewardItem>& rewardItems) {
        Close();
        UIManager::Instance().ShowReward(rewardItems, {});
        RaiseMoneyChanged();
        SignalMgr::Raise<EGameEvent::UpdateAchievement>();
    }

    Part<> rewards{this, "rewards"};
    Part<Button> watchAdBtn{this, "watch", &SevenRewardPopup::OnWatchAd};
    SevenRewardWindowData offer; // the gift of the day, unless it has an achievement
};
REGISTER_WINDOW(SevenRewardPopup, SevenRewardPopup, Popup, "Popup/SevenRewardPopup",
                "七日奖励看广告加倍弹窗界面")

}
