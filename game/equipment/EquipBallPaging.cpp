#include "game/equipment/EquipBallPaging.h"

#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/ui/cells/AttributeBars.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(EquipBallPaging)

void EquipBallPaging::Show(const EquipmentData& row, const EquipItem* owned, bool isPreview) {
    const int level = owned ? owned->level : 1;
    selectStarView->SetLevel(isPreview ? row.maxLevel : level);
    inUseGo->SetActive(owned && Equipment().IsEquipInUse(row.id));
    // Balls for experience are never thrown: a text in place of their points says what they are for.
    infoPanel->SetActive(!row.expBall);
    expBallTip->Owner().SetActive(row.expBall);
    expBallTip->SetKey(row.expBall ? GameUtil::ExperienceBallKey(row.equipQuality) : "");
    ShowPoints(row, owned, isPreview);
}

void EquipBallPaging::ShowPoints(const EquipmentData& row, const EquipItem* owned, bool isPreview) {
    const auto points = AttributesOf(owned ? GetEquipAttributeInfo(*owned) : GetEquipAttributeInfo(row));
    int pointsToCome = 0; // until the ball is at its highest level
    for (std::size_t i = 0; i < points.size(); i++) {
        const AttributeValue& value = points[i];
        descViews[i]->Show(value.now, isPreview && value.top > value.now ? Concat("(", value.top, ")") : "");
        pointsToCome += value.top - value.now;
    }
    remainPointsTxt->Owner().SetActive(isPreview);
    remainPointsTxt->SetText(Format(LocalizeKey::remainPoints(), pointsToCome));
}

}
