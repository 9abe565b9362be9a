/*
 * Turns a ball's aim and speed into shares of a full gauge, and puts them on two arcs and two
 * sliders. Each pair has one part for the value itself and one for the value after the next step.
 * Show and ShowEmpty set them at once, Grow lets them glide; all go through MoveTo.
 */
#include "game/equipment/BallGauges.h"

#include "engine/tween/Tween.h"
#include "game/ui/cells/AttributeBars.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(BallGauges)

void BallGauges::Show(const EquipAttributeInfo& info, Level level) { MoveTo(ValuesOf(info, level), 0); }
void BallGauges::Grow(const EquipAttributeInfo& info) { MoveTo(ValuesOf(info, Level::Now), 0.35f); }
void BallGauges::ShowEmpty() { MoveTo({}, 0); }

BallGauges::Values BallGauges::ValuesOf(const EquipAttributeInfo& info, Level level) {
    const auto [weight, speed, size, aim] = AttributesOf(info);
    const auto shown = [level](const AttributeValue& value) {
        return value.Share(level == Level::Top ? value.top : value.now);
    };
    // `level` changes only the plain values. The "next" ones are counted from the present level in
    // either case.
    return {.trailNext = aim.Share(aim.now + aim.add),
            .trail = shown(aim),
            .speedNext = speed.Share(speed.now + speed.add),
            .speed = shown(speed)};
}

void BallGauges::MoveTo(const Values& to, float seconds) {
    const auto fill = [seconds](Image& arc, float share) {
        // A tween still running from an earlier call would otherwise go on overwriting the new
        // value.
        Tween::KillAll(arc);
        if (seconds > 0)
            Tween::Fill(arc, share, seconds);
        else
            arc.fill = share;
    };
    const auto slide = [seconds](Slider& bar, float share) {
        Tween::KillAll(bar);
        if (seconds > 0)
            Tween::Slide(bar, share, seconds);
        else
            bar.Set(share);
    };
    fill(*arcLine1, to.trailNext);
    fill(*arcLine2, to.trail);
    slide(*strengthLine1, to.speedNext);
    slide(*strengthLine2, to.speed);
}

}
