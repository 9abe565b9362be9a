// Previews of what a ball can become: its next level or class beside it, and its highest in a bubble.
#pragma once
#include "game/ui/cells/AttributeBars.h"
#include "game/ui/cells/EquipItemView.h"
#include "game/ui/framework/BubblePopupWindow.h"

namespace game {

class EquipPreviewView final : public View {
public:
    void SetData(const EquipItem& ball);
    void ShowLevelStarAnim(int level) { now->ShowLevelStarAnim(level); }

private:
    Part<EquipItemView> now{this, "now"}, next{this, "next"};
    Part<> arrow{this, "arrow"};
};

class MaxPreviewBubbleWindow final : public BubblePopupWindow {
public:
    void SetData(const EquipItem& ball);
    void SetData(const EquipmentData& row); // for a ball that nobody owns yet

private:
    Part<EquipItemView> maxEquipItem{this, "ball"};
    Part<AttributeBars> bars{this, "attributes"};
};

}
