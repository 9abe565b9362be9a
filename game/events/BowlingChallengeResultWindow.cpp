// The result of a try of the daily challenge: the score, and the prize, which the player collects here.
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/play/BowlingChallengePlay.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICommonItemView_S.h"
#include "game/ui/openings/BowlingChallengeResultData.h"

using namespace engine;

namespace game {

class BowlingChallengeResultWindow final : public WindowBase {
public:
    static BowlingChallengeResultData Sample() { return {9, {{.type = ERewardItemType::Cash, .num = 5}}}; }
    void OnBack() override { Collect(); }

private:
    void OnEnterBegin(const std::any& data) override {
        auto* given = OpenedWith<BowlingChallengeResultData>(data);
        if (!given) return;
        result = *given;
        if (const auto& hall = Match().sceneConfig) scene->SetSprite(hall->eloBackground);
        score->SetText(LocalizeKey::Format("challenge_knock_down", result.score));
        // Without a reward, BowlingChallengePlay goes on with the next try at once.
        if (!result.rewardItem.empty()) reward->SetRewardItem(result.rewardItem[0]);
        AudioManager::Instance().PlayEffect(AudioEnum::activityResult);
    }

    void Collect() {
        if (!Module<BowlingChallengePlay>::Instance()) return Close(); // developers look at it without a play
        RaiseMoneyChanged();
        // Until the reward shows, the window takes no second tap.
        UIManager::Instance().ShowReward(result.rewardItem, [standstill = StandStill()] {
            if (auto challenge = Module<BowlingChallengePlay>::Instance()) challenge->Replay();
        });
    }

    BowlingChallengeResultData result;
    Part<Image> scene{this, "scene"};
    Part<Text> score{this, "score"};
    Part<UICommonItemView_S> reward{this, "reward"};
    Part<Button> collect{this, "collect", &BowlingChallengeResultWindow::Collect};
};
REGISTER_WINDOW(BowlingChallengeResult, BowlingChallengeResultWindow, Page, "BowlingChallengeResult",
                "挑战活动结算界面")

}
