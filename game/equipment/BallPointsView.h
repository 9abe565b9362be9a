// The second side of EquipLevelupWindow: a ball's points, and the button that pays for its next step. That
// step adds points to all attributes, and a bonus to one of them; a reset draws another one.
#pragma once
#include "game/equipment/BallParts.h"
#include "game/ui/cells/BallPreviews.h"

namespace game {

class BallPointsView final : public View {
public:
    void Show(const EquipItem& newBall);
    engine::Event<int> resetAsked; // gives the price in cash that the player has seen

    // ---- the window uses these itself
    Part<engine::Text> caption{this, "caption"};
    Part<engine::Button> backBtn{this, "back"};
    Part<UICostButton> upgradeBtn{this, "levelUp"}, resetAttrBtn{this, "reset"};

private:
    void OnMaxPreview(); // opens a bubble that shows how good the ball can get

    Part<AttributePoints> size{this, "size"}, weight{this, "weight"}, speed{this, "speed"},
        trail{this, "trail"};
    Part<engine::Button> maxPreviewBtn{this, "maxPreview", &BallPointsView::OnMaxPreview};
    Part<MaxPreviewBubbleWindow> maxPreviewWindow{this, "best"};
    Part<> coinAddView{this, "coins"};
    EquipItem ball; // that is shown
};

}
