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

// Cash that some players are offered after a match, for a video. Whatever they were about to do follows.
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
        UIManager::Instance().SetRewardLeaveCall(
            WhileShown(&LuckyRewardPopup::Close)); // what follows may be a match
    }

    Part<engine::Text> cash{this, "cash"};
    Part<Button> watch{this, "watch", &LuckyRewardPopup::OnWatchAd};
};
REGISTER_WINDOW(LuckyReward, LuckyRewardPopup, Popup, "Popup/LuckyReward", "幸运奖励界面")

}
