#include "server/sparring/Bowler.h"

#include "common/lane/LanePhysics.h"
#include "common/lane/ThrowChance.h"
#include "common/lane/ThrowUtil.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

namespace game::server {

namespace {

// Where a ball goes that is aimed at `place`, but misses: never by more than `widest`.
float Beside(float place, float miss, float widest) { return place + widest * std::tanh(miss / widest); }

// Where across the lane the ball should meet these pins: where most of them are close to its way.
float BestPlace(const std::vector<StandingPin>& pins) {
    constexpr float kReach = 0.13f, kStep = 0.02f, kEdge = 0.54f;
    float best = 0, most = 0;
    for (float place = -kEdge; place <= kEdge; place += kStep) {
        float worth = 0;
        for (const StandingPin& pin : pins) {
            const float beside = (place - pin.position.x) / kReach;
            worth += std::exp(-beside * beside);
        }
        if (worth > most) {
            most = worth;
            best = place;
        }
    }
    return best;
}

}

// Tuned with tools/sparring, like all numbers here: 0.32 m for a rating of 0, and half of that for 850 more.
float Bowler::ErrorOf(int rating) { return 0.32f * std::exp2(-float(rating) / 850); }

Bowler::Bowler(const ServerTables& tables, float error, Luck luck, int clubBonus)
    : tables(tables), luck(std::move(luck)), error(error), clubBonus(clubBonus) {
    const float size = RandomBetween(0.08f, 0.4f);
    const bool isToTheRight = RandomBetween(0, 1) < 0.5f;
    hook = isToTheRight ? size : -size;
}

// ---- aiming

Gesture Bowler::Aim(const EquipItem& ball, const MatchLane& lane, int standing) {
    constexpr float kPinReach = 0.16f; // how far before its middle the ball touches a pin
    const std::vector<StandingPin> pins = PlacePins(lane, standing);
    float nearest = kRackCentre.z;
    for (const StandingPin& pin : pins) nearest = std::min(nearest, pin.position.z);
    const float distance = nearest - kRackCentre.z + tables.tuning.bowling.laneDistance - kPinReach;

    const float usualHook = std::ssize(pins) == kPinCount ? hook : hook / 4;
    Gesture gesture{.stick = {usualHook, RandomBetween(0.85f, 1)}};
    const float target = PlaceToHit(lane, pins);
    StartFor(target, distance, ball, gesture);
    if (Wildness() > 0) {
        constexpr float kSlant = 0.1f;
        const float slip = kSlant * Wildness() * RandomDeviation();
        gesture.stick.x = std::clamp(gesture.stick.x + slip, -1.f, 1.f);
    }
    return gesture;
}

// Above 0 for those who are worse than the worst of rated players: they hit a rack anywhere, and pull some
// balls into the gutter.
float Bowler::Wildness() const { return std::max(0.f, error - ErrorOf(0)); }

// Where across the lane the ball will meet the pins: what it aims at, and by how much it misses that.
float Bowler::PlaceToHit(const MatchLane& lane, const std::vector<StandingPin>& pins) {
    // Beginners find the head pin too, but seldom the right side of it, and few of the pins that are left.
    constexpr float kClumsy = 0.13f;
    const float clumsy = std::max(0.f, error - kClumsy);
    const float deviation = RandomDeviation();
    const bool isOtherPocket = RandomBetween(0, 1) < error + 4 * clumsy;
    if (std::ssize(pins) < kPinCount)
        return Beside(BestPlace(pins), error * (1 + 0.8f * clumsy / kClumsy) * deviation, 0.34f);

    constexpr float kPocket = 0.065f; // beside the head pin
    const float pocket = lane.layout ? lane.layout->aim : kPocket;
    const bool isRightPocket = (hook > 0) == isOtherPocket;
    // A whole rack is hit thin, or in the other pocket, but hardly ever at its last pin.
    return Beside(isRightPocket ? pocket : -pocket, (error - clumsy + Wildness()) * deviation, 0.26f);
}

// Sets where the ball has to start to be at the target after this distance. It hooks less and less, until
// that doesn't leave the lane.
void Bowler::StartFor(float target, float distance, const EquipItem& ball, Gesture& gesture) const {
    const float room = tables.tuning.game.ballHorizonRange;
    while (true) {
        const ThrowParam param = ParamOf(gesture.stick, ball);
        const auto asideAfter = [&](float time) {
            return param.velocityX * time + 0.5f * param.acceleration * time * time;
        };
        const float time = distance / param.velocityZ;
        const float turnsAt =
            param.acceleration == 0 ? 0 : std::clamp(-param.velocityX / param.acceleration, 0.f, time);
        gesture.across = target - asideAfter(time);
        const float furthest = gesture.across + asideAfter(turnsAt);
        const bool fits = std::abs(gesture.across) <= room && std::abs(furthest) <= room - 0.03f;
        if (fits || std::abs(gesture.stick.x) < 0.01f) break;
        gesture.stick.x *= 0.7f;
    }
    gesture.across = std::clamp(gesture.across, -room, room);
}

// ---- throwing

ThrowToRecord Bowler::Throw(const Gesture& gesture, const EquipItem& ball, const MatchLane& lane,
                            int standing, float releaseTime) {
    const EquipAttributeInfo info = AttributesOf(ball);
    const auto* pinRow = tables.Find<EquipmentData>(lane.pins.id);
    ThrowToRecord record{.thrown = ParamOf(gesture.stick, ball), .releaseTime = releaseTime};
    record.throwTime = releaseTime + GameUtil::GetThrowDuration(record.thrown.velocityZ, tables.tuning.game);
    record.ballMass = GameUtil::GetBallMass(info.RealWeight());
    record.thrown.velocityXOffset =
        record.thrown.velocityZ *
        HandDrift(std::uint32_t(luck()), record.ballMass, GameUtil::GetBallSpeed(info.RealSpeed()));
    record.ballRadius = kBallRadius * GameUtil::GetBallSize(info.RealSize());
    record.ballPosition = {gesture.across, record.ballRadius, StartOf(lane, tables.tuning)};
    record.pinMass = std::max(0.1f, lane.scene->pinWeight + (pinRow ? 0.1f * float(pinRow->weightShow) : 0));
    record.pinBounce = lane.scene->pinBounce;
    record.rackCentre = kRackCentre;
    record.pins = PlacePins(lane, standing);
    const auto setting = std::uint32_t(luck());
    for (StandingPin& pin : record.pins) pin.position += PinSetting(setting, pin.pinIndex);
    return record;
}

EquipAttributeInfo Bowler::AttributesOf(const EquipItem& ball) const {
    const auto* row = tables.Find<EquipmentData>(ball.id);
    if (!row) throw engine::Fault(engine::Concat("There is no ball ", ball.id));
    return ComputeAttributes(*row, ball, clubBonus, AttributeScales::Of(tables.Global()));
}

ThrowParam Bowler::ParamOf(engine::Vec2 stick, const EquipItem& ball) const {
    const EquipAttributeInfo info = AttributesOf(ball);
    return GameUtil::CaculateShootParam(stick, GameUtil::GetBallSpeed(info.RealSpeed()),
                                        GameUtil::GetBallTrail(info.RealTrail()), tables.tuning.bowling);
}

// ---- chance

float Bowler::RandomBetween(float low, float high) {
    return low + (high - low) * (float(luck() >> 40) + 0.5f) / float(1 << 24);
}

float Bowler::RandomDeviation() {
    const float distance = std::sqrt(-2 * std::log(RandomBetween(0, 1)));
    return distance * std::cos(2 * engine::kPi * RandomBetween(0, 1));
}

}
