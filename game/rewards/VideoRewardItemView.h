// How far the player is with a task that brings a chest, and the button that takes the chest. The task is
// to watch videos, or to link an account. It is used twice: as a card in the bonus window
// (BonusWindow.cpp), and in the popup that opens from there (BonusVideoChestPopup.cpp).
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
    // The player has taken the chest, which opens right after this. Or the server says that it was taken
    // before.
    engine::Event<> taken;

    ETaskRewardType type{}; // the task
    void RefreshView();     // with what the server has told last

    COMPONENT_FIELDS()
    void OnCreate() override;

private:
    enum class Stage { Doing, Ready, Taken }; // the chest can be taken; it was taken today
    Stage FindStage() const;
    void ShowCard(bool isReady);
    void OnClickChest();
    void OnGetReward();
    void OnGetTaskReward(const std::optional<GetTaskRewardResponse>& reply);
    bool OnRefused(EErrorCode code);

    bool hidesIdleButton = false; // set by the layout: the button only shows when there is something to take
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
