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
    EquipItem better = ball;
    better.uuid.clear(); // nobody has it yet
    better.locked = false;
    const bool hasLevels = NextLevel(ball).has_value(), hasClasses = ball.quality < int(row->upgradeQuality);
    ++(hasLevels ? better.level : better.quality);
    arrow->SetActive(hasLevels || hasClasses);
    next->Owner().SetActive(hasLevels || hasClasses);
    if (next->IsActive()) next->SetEquipItem(better);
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
    for (AttributeValue& value : values) value.add = value.top - value.now;
    weight->Show(values[0]);
    speed->Show(values[1]);
    size->Show(values[2]);
    trail->Show(values[3]);
}

}
