// How a fun mode ended: score, grade and prize.
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/Money.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/events/FunModes.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/UICommonItemView_S.h"
#include "game/ui/openings/FunPlayResultWindowData.h"

using namespace engine;

namespace game {

// Shows what it is given when it opens and sends no request of its own for the prize. The back key
// and the button both leave through Collect, so the play is ended either way.
class FunPlayResultWindow final : public WindowBase {
public:
    static FunPlayResultWindowData Sample() {
        return {FunPlayType::dominoBowling, 251, ScoreGrade::S,
                RewardItem{.type = ERewardItemType::Cash, .num = 10}};
    }
    void OnBack() override { Collect(); }

private:
    void OnEnterBegin(const std::any& data) override {
        auto* given = OpenedWith<FunPlayResultWindowData>(data);
        if (!given) return;
        // A score of 0 gets the sound of failure and none of the three cheers.
        const bool isWorthCheers = given->score > 0;
        for (auto* cheer : {&party, &rays, &rainbow}) (*cheer)->SetActive(isWorthCheers);
        AudioManager::Instance().PlayEffect(isWorthCheers ? AudioEnum::activityResult
                                                          : AudioEnum::singleFail);
        // Without a scene the picture stays as the layout has it, or as it was set before.
        if (const auto& hall = Match().sceneConfig) scene->SetSprite(hall->eloBackground);
        title->SetKey(FunModeOf(given->mode).title);
        score->SetText(std::to_string(given->score));
        // The number of the grade is the number of stars: at 2, the first two light up and the
        // third is turned off.
        for (int i = 0; i < int(std::size(stars)); i++)
            stars[i]->SetActive(i < int(given->scoreGrade)); // without a grade none
        // Switched both ways, so that a play without a prize doesn't show the cell of an earlier
        // one.
        reward->Owner().SetActive(given->rewardItem.has_value());
        if (given->rewardItem) reward->SetRewardItem(*given->rewardItem);
    }

    void Collect() {
        // Drops the states above Running, and with them the play, before the choice of modes
        // opens.
        GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running));
        UIManager::Instance().ShowWindow(EWindow::FunPlayChooseMode);
        RaiseMoneyChanged();
    }

    Part<Image> scene{this, "scene"};
    Part<Text> title{this, "title"}, score{this, "score"};
    Part<> party{this, "party"}, rays{this, "rays"}, rainbow{this, "rainbow"};
    Part<> stars[3]{{this, "star1"}, {this, "star2"}, {this, "star3"}};
    Part<UICommonItemView_S> reward{this, "reward"};
    Part<Button> collect{this, "collect", &FunPlayResultWindow::Collect};
};
REGISTER_WINDOW(FunPlayResult, FunPlayResultWindow, Page, "FunPlayResult", "单机玩法结算界面")

}
