#pragma once
#include "common/tables/RewardTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

// A row of the list of achievements (AchievementWindow.cpp): how far the player is, and the reward.
class AchievementItemView final : public View {
public:
    std::function<void()> tell; // called when the player takes the reward; the window sets it

    void SetData(const AchievementData& row);

private:
    void ShowReward(const AchievementData& row);
    void OnGet() { tell(); }

    Part<engine::Image> achieveIcon{this, "icon"}, rewardIcon{this, "rewardIcon"};
    Part<engine::Text> nameTxt{this, "name"}, achieveDescriptionTxt{this, "desc"},
        achieveProgressTxt{this, "progress"}, rewardNumTxt{this, "rewardNum"};
    Part<engine::Slider> progressSlider{this, "progress"};
    Part<engine::Button> getRewardBtn{this, "get", &AchievementItemView::OnGet};
};

}
