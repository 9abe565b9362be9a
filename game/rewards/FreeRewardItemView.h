// A gift of the bonus page that comes back after a while.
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
    void SetData(const FreeRewardData& row) { config = &row; }
    void RefreshView();

    void OnCreate() override;
    void OnUpdate() override;

private:
    bool NeedsVideo() const;
    EVideoChannel Channel() const;
    void ShowReward();
    void OnClickReward();
    void OnWatchAd();
    void Get();
    void OnGetReward(const std::optional<RewardItem>& reward);

    const FreeRewardData* config = nullptr;
    bool isReady = false;

    Part<engine::Image> rewardIcon{this, "icon"};
    Part<engine::Text> rewardNumTxt{this, "number"};
    Part<engine::Button> rewardBtn{this, "reward", &FreeRewardItemView::OnClickReward},
        watchAdBtn{this, "watch", &FreeRewardItemView::OnWatchAd};
    Part<> wait{this, "wait"};
    Part<CountdownLabel> remainTimeTxt{this, "time"};
    Part<RedDotControl> dot{this, "dot"};
};

}
