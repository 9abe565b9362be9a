#include "server/sparring/Bowler.h"

#include "common/lane/LanePhysics.h"
#include "common/lane/ThrowChance.h"
#include "common/lane/ThrowUtil.h"
#include "common/rules/BallAttributes.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace game::server {

namespace {

// Where on its way across the ball should meet the pins.
float BestPlace(const std::vector<StandingPin>& pins) {
    constexpr float kReach = 0.13f, kStep = 0.02f, kEdge = 0.54f;
    float best = 0, most = 0;
    for (float place = -kEdge; place <= kEdge; place += kStep) {
        float worth = 0;
        for (const StandingPin& pin : pins) {
            const float beside = (place - pin.position.x) / kReach;
            worth += std::exp(-beside * beside);
        }
        if (worth > most) most = worth, best = place;
    }
    return best;
}

}

float Bowler::ErrorOf(int rating) { return 0.32f * std::exp2(-float(rating) / 850); }

Bowler::Bowler(const ServerTables& tables, const Tuning& tuning, float error, Luck luck)
    : tables(tables), tuning(tuning), luck(std::move(luck)), error(error) {
    hook = Between(0.08f, 0.4f) * (Between(0, 1) < 0.5f ? 1.f : -1.f);
}

float Bowler::Between(float low, float high) {
    return low + (high - low) * (float(luck() >> 40) + 0.5f) / float(1 << 24);
}
float Bowler::Deviation() {
    const float distance = std::sqrt(-2 * std::log(Between(0, 1)));
    return distance * std::cos(2 * engine::kPi * Between(0, 1));
}

ThrowParam Bowler::ParamOf(engine::Vec2 stick, const EquipItem& ball) const {
    const auto* row = tables.Find<EquipmentData>(ball.id);
    if (!row) throw engine::Fault(engine::Concat("There is no ball ", ball.id));
    const EquipAttributeInfo info =
        ComputeAttributes(*row, ball, clubBonus, AttributeScales::Of(tables.Global()));
    return GameUtil::CaculateShootParam(stick, GameUtil::GetBallSpeed(info.RealSpeed()),
                                        GameUtil::GetBallTrail(info.RealTrail()), tuning.bowling);
}

Gesture Bowler::Aim(const EquipItem& ball, const MatchLane& lane, int standing) {
    constexpr float kPocket = 0.065f, kPinReach = 0.16f;
    const bool isRack = standing == (1 << kPinCount) - 1;
    const float pocket = lane.layout ? lane.layout->aim : kPocket;
    const std::vector<StandingPin> pins = PlacePins(lane, standing);
    float nearest = kRackCentre.z;
    for (const StandingPin& pin : pins) nearest = std::min(nearest, pin.position.z);

    Gesture gesture{.stick = {isRack ? hook : hook / 4, Between(0.85f, 1)}};
    const float room = tuning.game.ballHorizonRange;
    // Whoever throws at a whole rack hits it thin, or in the other pocket, but hardly ever its last pin. And
    // nobody aims at the other side of the lane.
    constexpr float kWidest = 0.26f, kWidestAtRest = 0.34f;
    // Beginners find the head pin too, but seldom the right side of it, and few of the pins that are left.
    constexpr float kClumsy = 0.13f;
    const float clumsy = std::max(0.f, error - kClumsy);
    // Who is worse than the worst of them hits a rack anywhere, and pulls some balls into the gutter.
    constexpr float kSlant = 0.1f;
    const float wild = std::max(0.f, error - ErrorOf(0));
    const float usual = isRack ? error - clumsy + wild : error * (1 + 0.8f * clumsy / kClumsy);
    const float miss = usual * Deviation();
    const bool crosses = Between(0, 1) < error + 4 * clumsy;
    const float side = (hook > 0) == crosses ? pocket : -pocket;
    const float widest = isRack ? kWidest : kWidestAtRest;
    const float target = (isRack ? side : BestPlace(pins)) + widest * std::tanh(miss / widest);
    const float way = nearest - kRackCentre.z + tuning.bowling.laneDistance - kPinReach;
    // Less of a hook where that would leave the lane.
    while (true) {
        const ThrowParam param = ParamOf(gesture.stick, ball);
        const auto bend = [&](float time) {
            return param.velocityX * time + 0.5f * param.acceleration * time * time;
        };
        const float time = way / param.velocityZ;
        const float turn =
            param.acceleration == 0 ? 0 : std::clamp(-param.velocityX / param.acceleration, 0.f, time);
        gesture.across = target - bend(time);
        const bool fits =
            std::abs(gesture.across) <= room && std::abs(gesture.across + bend(turn)) <= room - 0.03f;
        if (fits || std::abs(gesture.stick.x) < 0.01f) break;
        gesture.stick.x *= 0.7f;
    }
    gesture.across = std::clamp(gesture.across, -room, room);
    if (wild > 0) gesture.stick.x = std::clamp(gesture.stick.x + kSlant * wild * Deviation(), -1.f, 1.f);
    return gesture;
}

ThrowToRecord Bowler::Throw(const Gesture& gesture, const EquipItem& ball, const MatchLane& lane,
                            int standing, float releaseTime) {
    const EquipAttributeInfo info = ComputeAttributes(*tables.Find<EquipmentData>(ball.id), ball, clubBonus,
                                                      AttributeScales::Of(tables.Global()));
    const auto* pinRow = tables.Find<EquipmentData>(lane.pins.id);
    ThrowToRecord thrown{.thrown = ParamOf(gesture.stick, ball), .releaseTime = releaseTime};
    thrown.throwTime = releaseTime + GameUtil::GetThrowDuration(thrown.thrown.velocityZ, tuning.game);
    thrown.ballMass = GameUtil::GetBallMass(info.RealWeight());
    thrown.thrown.velocityXOffset =
        thrown.thrown.velocityZ *
        HandDrift(std::uint32_t(luck()), thrown.ballMass, GameUtil::GetBallSpeed(info.RealSpeed()));
    thrown.ballRadius = kBallRadius * GameUtil::GetBallSize(info.RealSize());
    thrown.ballPosition = {gesture.across, thrown.ballRadius, StartOf(lane, tuning)};
    thrown.pinMass = std::max(0.1f, lane.scene->pinWeight + (pinRow ? 0.1f * float(pinRow->weightShow) : 0));
    thrown.pinBounce = lane.scene->pinBounce;
    thrown.rackCentre = kRackCentre;
    thrown.pins = PlacePins(lane, standing);
    const auto setting = std::uint32_t(luck());
    for (StandingPin& pin : thrown.pins) pin.position += PinSetting(setting, pin.pinIndex);
    return thrown;
}

}
