/*
 * Fills a panel with one ball's points, the gain of its next step and its coin bonus, and sets the
 * price of a reset. It sends no request itself: a click on the reset button raises `resetAsked`,
 * and whoever listens does the rest.
 */
#include "game/equipment/BallPointsView.h"

#include "common/tables/GlobalConfigData.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(BallPointsView)

void BallPointsView::Show(const EquipItem& newBall) {
    // Kept before the table is asked, since OnMaxPreview passes this ball to its bubble later on.
    ball = newBall;
    const auto* config = FindRow<EquipmentData>(ball.id);
    if (!config) return;
    const EquipAttributeInfo info = GetEquipAttributeInfo(ball);
    const auto points = GetPoints(ball);
    const auto show = [&](AttributePoints& line, EquipAttribute type, int gain) { // of the next step
        line.Show(points[std::size_t(type)], gain > 0 ? Concat("+", gain) : "");
        // The light marks the one attribute that has the bonus. While the bonus is 0, no line is
        // lit.
        line.Mark(type == ball.curAttr && ball.curAttrValue > 0);
    };
    show(*size, EquipAttribute::Volume, info.curSizeAdd);
    show(*weight, EquipAttribute::Weight, info.curWeightAdd);
    show(*speed, EquipAttribute::Speed, info.curSpeedAdd);
    show(*trail, EquipAttribute::Trail, info.curTrailAdd);
    ShowCoinBonus(*coinAddView, *config);
    // A reset is free as long as the player is still due to be guided through all this.
    const int price = Player().guideEquip ? 0 : Tables().GlobalConfig()->resetAttrCost;
    // The price is captured by value, so the event carries the number on the button even if
    // Player().guideEquip changes before the click.
    resetAttrBtn->Sell({.type = CostType::Cash, .num = price}, LocalizeKey::Get("attr_reset"),
                       [this, price] { resetAsked.Raise(price); });
}

void BallPointsView::OnMaxPreview() {
    UIManager::Instance().ShowBubblePopupWindow(*maxPreviewWindow);
    maxPreviewWindow->SetData(ball);
}

}
