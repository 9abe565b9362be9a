/*
 * Turns a ball's attribute figures into what the popup displays. The gauges take two of the four
 * attributes as shares of a bar and either jump or glide to them. The paging side takes level and
 * attributes from the player's own ball, or from the table row when there is none, and prints the
 * points.
 */
#include "game/equipment/EquipBallPopupParts.h"

#include "engine/tween/Tween.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/ui/cells/AttributeBars.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(BallGauges)
REGISTER_COMPONENT(EquipBallPaging)

// ---- the gauges

BallGauges::Values BallGauges::ValuesOf(const EquipAttributeInfo& info, Level level) {
    const auto [weight, speed, size, aim] = AttributesOf(info);
    const auto shown = [level](const AttributeValue& value) {
        return value.Share(level == Level::Top ? value.top : value.now);
    };
    // With now 40 and add 5, the Next value is the share of 45 and the other that of 40.
    // Level::Top replaces only the 40: the Next values still count from now.
    return {.trailNext = aim.Share(aim.now + aim.add),
            .trail = shown(aim),
            .speedNext = speed.Share(speed.now + speed.add),
            .speed = shown(speed)};
}

void BallGauges::MoveTo(const Values& to, float seconds) {
    // Tweens still running from an earlier Grow would otherwise go on overwriting the values set
    // below.
    for (const auto* arc : {&arcLine1, &arcLine2}) Tween::KillAll(**arc);
    for (const auto* bar : {&strengthLine1, &strengthLine2}) Tween::KillAll(**bar);
    if (seconds > 0) {
        Tween::Fill(*arcLine1, to.trailNext, seconds);
        Tween::Fill(*arcLine2, to.trail, seconds);
        Tween::Slide(*strengthLine1, to.speedNext, seconds);
        Tween::Slide(*strengthLine2, to.speed, seconds);
    } else {
        arcLine1->fill = to.trailNext;
        arcLine2->fill = to.trail;
        strengthLine1->Set(to.speedNext);
        strengthLine2->Set(to.speed);
    }
}

// ---- the second side

void EquipBallPaging::Show(const EquipmentData& row, const EquipItem* owned, bool isPreview) {
    const int level = owned ? owned->level : 1;
    selectStarView->SetLevel(isPreview ? row.maxLevel : level);
    inUseGo->SetActive(owned && Equipment().IsEquipInUse(row.id));
    // Balls for experience are never thrown: a text in place of their points says what they are for.
    infoPanel->SetActive(!row.expBall);
    expBallTip->Owner().SetActive(row.expBall);
    if (row.expBall) expBallTip->SetKey(GameUtil::ExperienceBallKey(row.equipQuality));
    const EquipAttributeInfo info = owned ? GetEquipAttributeInfo(*owned) : GetEquipAttributeInfo(row);
    ShowPoints(info, isPreview);
}

void EquipBallPaging::ShowPoints(const EquipAttributeInfo& info, bool isPreview) {
    const auto points = AttributesOf(info);
    int pointsToCome = 0; // until the ball is at its highest level
    for (std::size_t i = 0; i < points.size(); i++) {
        const AttributeValue& value = points[i];
        // In a preview, now 12 and top 20 give 12 with "(20)"; with top 12 the second text stays
        // empty.
        descViews[i]->Show(value.now, isPreview && value.top > value.now ? Concat("(", value.top, ")") : "");
        // Summed over all four attributes: gaps of 8, 0, 5 and 2 make 15.
        pointsToCome += value.top - value.now;
    }
    remainPointsTxt->Owner().SetActive(isPreview);
    remainPointsTxt->SetText(Format(LocalizeKey::remainPoints(), pointsToCome));
}

}
