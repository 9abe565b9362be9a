// A gift in the bonus window (BonusWindow.cpp): coins, cash or a card. Some want a video. Once it is taken,
// it comes back after a while.
#pragma once
#include "common/tables/RewardTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/RedDotControl.h"

#include <optional>

namespace game {

enum class EVideoChannel;
struct RewardItem;

class FreeRewardItemView final : public View {
public:
    void SetData(const FreeRewardData& row) { config = &row; } // once, before all others
    void RefreshView();                                        // with what the server has told last

    void OnCreate() override;
    void OnUpdate() override;

private:
    bool NeedsVideo() const;
    void ShowReward();
    int Multiple() const;
    void UpdateButton();
    void OnClickReward();
    void OnWatchAd();
    void Get();
    void OnGetReward(const std::optional<RewardItem>& reward);

    const FreeRewardData* config = nullptr; // a row of the tables
    bool isReady = false;                   // it can be taken now, if need be for a video

    Part<engine::Image> rewardIcon{this, "icon"};
    Part<engine::Text> rewardNumTxt{this, "number"};
    Part<engine::Button> rewardBtn{this, "reward", &FreeRewardItemView::OnClickReward},
        watchAdBtn{this, "watch", &FreeRewardItemView::OnWatchAd};
    Part<> wait{this, "wait"};
    Part<CountdownLabel> remainTimeTxt{this, "time"};
    Part<RedDotControl> dot{this, "dot"};
};

}
