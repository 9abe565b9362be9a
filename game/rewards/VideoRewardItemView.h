// How far the player is with a chest for watching videos or for linking the account, and the button that
// takes it: on its card, and in the popup about it.
#pragma once
#include "common/records/ErrorCode.h"
#include "common/records/RewardRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/widgets/CountdownLabel.h"
#include "game/ui/framework/widgets/RedDotControl.h"

namespace game {

class VideoRewardItemView final : public View {
public:
    engine::Event<> taken; // before it is opened; also when it was before

    ETaskRewardType type{};
    void RefreshView();

    COMPONENT_FIELDS()
    void OnCreate() override;

private:
    void ShowCard(bool isReady);
    void OnClickChest();
    void OnGetReward();
    void OnGetTaskReward(const std::optional<GetTaskRewardResponse>& reply);
    bool OnRefused(EErrorCode code);

    bool hidesIdleButton = false; // until there is something to take
    Part<> progressPanel{this, "progressPanel"}, wait{this, "wait"};
    Part<engine::Slider> progressSlider{this, "progress"};
    Part<engine::Text> progressTxt{this, "progress"};
    Part<engine::Button> getBtn{this, "get", &VideoRewardItemView::OnGetReward};
    Part<CountdownLabel> resetTimeTxt{this, "time"};
    // Only on the card.
    Part<RedDotControl> redDot{this, "dot", Optional};
    Part<engine::Image> chest{this, "chest", Optional};
    Part<engine::Button> chestBtn{this, "chest", &VideoRewardItemView::OnClickChest, Optional};
    Part<engine::Text> txtNum{this, "number", Optional};
};

}
