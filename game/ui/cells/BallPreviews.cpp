#include "game/ui/cells/BallPreviews.h"

#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"

namespace game {

REGISTER_COMPONENT(EquipPreviewView)
REGISTER_COMPONENT(MaxPreviewBubbleWindow)

void EquipPreviewView::SetData(const EquipItem& ball) {
    const auto* row = FindRow<EquipmentData>(ball.id);
    if (!row) return;
    now->SetEquipItem(ball);
    const bool hasNextLevel = NextLevel(ball).has_value();
    const bool hasNext = hasNextLevel || ball.quality < int(row->upgradeQuality); // level or class
    arrow->SetActive(hasNext);
    next->Owner().SetActive(hasNext);
    if (!hasNext) return;

    EquipItem better = ball;
    better.uuid.clear(); // nobody has it yet
    better.locked = false;
    if (hasNextLevel)
        better.level++;
    else
        better.quality++;
    next->SetEquipItem(better);
}

void MaxPreviewBubbleWindow::SetData(const EquipItem& ball) {
    maxEquipItem->SetEquipMaxPreview(ball);
    bars->Show(GetEquipAttributeInfo(ball), AttributeBars::EShown::WithAll);
}

void MaxPreviewBubbleWindow::SetData(const EquipmentData& row) {
    maxEquipItem->SetNewCommonEquipmentDisplay(row);
    bars->Show(GetEquipAttributeInfo(row), AttributeBars::EShown::WithAll);
}

}
