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
    const bool hasNextClass = ball.quality < int(row->upgradeQuality);
    arrow->SetActive(hasNextLevel || hasNextClass);
    next->Owner().SetActive(hasNextLevel || hasNextClass);
    if (!next->IsActive()) return;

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
    Show(GetEquipAttributeInfo(ball));
}

void MaxPreviewBubbleWindow::SetData(const EquipmentData& row) {
    maxEquipItem->SetNewCommonEquipmentDisplay(row);
    Show(GetEquipAttributeInfo(row));
}

void MaxPreviewBubbleWindow::Show(const EquipAttributeInfo& info) {
    auto values = AttributesOf(info);
    for (std::size_t i = 0; i < values.size(); i++) {
        values[i].add = values[i].top - values[i].now; // all that it can still gain
        bars[i]->Show(values[i]);
    }
}

}
