#include "common/records/CommonRecords.h"
#include "engine/base/Log.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "game/api/BonusRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/actions/RewardVideo.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/WindowBase.h"

using namespace engine;

namespace game {

// Some players are offered cash for a video when they leave the result of a match. Once this has closed,
// the result's window goes on with what they had chosen there (LeaveLuckyReward).
class LuckyRewardPopup final : public WindowBase {
public:
    static constexpr EWindow kBehind = EWindow::MatchResult;
    static int Sample() { return 5; }

    void OnUpdate() override { RewardVideo::UpdateButton(*watch); }

private:
    static constexpr auto kChannel = EVideoChannel::lucky_reward_video;

    void OnEnterBegin(const std::any& opened) override {
        const int* offered = OpenedWith<int>(opened);
        cash->SetText(Concat('x', offered ? *offered : 0));
        RewardVideo::Offer(kChannel);
    }
    void OnLeaveEnd() override { SignalMgr::Raise<EGameEvent::LeaveLuckyReward>(); }

    void OnWatchAd() {
        RewardVideo::Watch(kChannel, this, &LuckyRewardPopup::OnWatched);
        GAHelper::DesignEvent("lucky_reward_video");
    }
    void OnWatched() {
        Request([](auto reply) { return NetworkManager::GetLuckyReward(reply); },
                &LuckyRewardPopup::OnReward);
    }
    void OnReward(const std::optional<RewardItem>& reward) {
        if (!reward) return Close();
        UIManager::Instance().ShowReward(*reward);
        // Only then, since a match may follow, which would cover the reward.
        UIManager::Instance().SetRewardLeaveCall(WhileShown(&LuckyRewardPopup::Close));
    }

    Part<engine::Text> cash{this, "cash"};
    Part<Button> watch{this, "watch", &LuckyRewardPopup::OnWatchAd};
};
REGISTER_WINDOW(LuckyReward, LuckyRewardPopup, Popup, "Popup/LuckyReward", "幸运奖励界面")

}
