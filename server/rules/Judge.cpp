#include "server/rules/Judge.h"

#include "common/lane/LaneGeometry.h"
#include "common/lane/ThrowSimulation.h"
#include "common/rules/BallAttributes.h"
#include "common/rules/ScoreKeeper.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"

namespace game::server {

namespace {

using engine::Vec3;

// All lengths are in metres, and times in seconds.
constexpr float kStep = 0.25f; // that balls and pins fly between two samples of a record, and some more

// Both are false when a number is NaN.
bool IsNear(float a, float b, float distance) { return std::abs(a - b) <= distance; }
bool IsNear(Vec3 a, Vec3 b, float distance) { return (a - b).Length() <= distance; }

// ---- the ball, its start and its times

// Whether a ball of this radius, thrown at this speed, can be the player's item.
bool CanBeOf(const EquipItem& item, const ServerTables& tables, float radius, float speed) {
    constexpr float kRounding = 0.01f;
    const auto* row = tables.Find<EquipmentData>(item.id);
    if (!row || row->equipType != EquipType::Ball) return false;
    int clubBonus = 0; // the highest, as the player may have left such a club just now
    for (const ClubBuffData& buff : tables.GetAllData<ClubBuffData>())
        clubBonus = std::max(clubBonus, buff.attributeAdd);
    const auto scales = AttributeScales::Of(tables.Global());
    const EquipAttributeInfo least = ComputeAttributes(*row, item.level, 0, scales);
    const EquipAttributeInfo most = ComputeAttributes(*row, item, clubBonus, scales);
    return radius >= kBallRadius * GameUtil::GetBallSize(least.RealSize()) * (1 - kRounding) &&
           radius <= kBallRadius * GameUtil::GetBallSize(most.RealSize()) * (1 + kRounding) &&
           speed <= GameUtil::GetBallSpeed(most.RealSpeed()) * (1 + kRounding);
}

const char* FindFaultOfStart(const PlaybackData& record, const ToldThrow& told, const ServerTables& tables,
                             std::span<const EquipItem> owned, const MatchLane& lane) {
    constexpr float kRounding = 0.01f;
    constexpr float kBeside = 0.1f;     // the places where balls can start
    constexpr float kMuch = 1.05f;      // times what the tuning allows
    constexpr float kMostDrift = 0.02f; // of the hand, as a part of the speed
    const Tuning& tuning = tables.tuning;
    const ThrowParam& thrown = told.thrown;
    if (!IsNear(told.from, record.ballThrowPos, kRounding) ||
        !IsNear(told.from.x, 0, tuning.game.ballHorizonRange + kBeside) ||
        !IsNear(told.from.z, StartOf(lane, tuning), kBeside))
        return "its start";
    if (!IsNear(record.velocityX, thrown.velocityX + thrown.velocityXOffset, kRounding) ||
        !IsNear(record.veloctyZ, thrown.velocityZ, kRounding) ||
        !IsNear(record.acceleration, thrown.acceleration, kRounding))
        return "not as thrown";
    if (!IsNear(thrown.velocityX, 0, tuning.bowling.velocityXMax * kMuch) ||
        !IsNear(thrown.acceleration, 0, tuning.bowling.velXAccelerationCurve.At(1) * kMuch) ||
        !IsNear(thrown.velocityXOffset, 0, thrown.velocityZ * kMostDrift) ||
        !(thrown.velocityZ >= tuning.bowling.ballVelZMin / kMuch))
        return "its speed";
    const auto canBeThrown = [&](const EquipItem& item) {
        return CanBeOf(item, tables, record.ballRadius, thrown.velocityZ);
    };
    return std::ranges::any_of(owned, canBeThrown) ? nullptr : "its ball";
}

const char* FindFaultOfTimes(const PlaybackData& record, const ToldThrow& told,
                             const GameConfiguration& tuning) {
    constexpr float kClocks = 5; // by which those of games may differ
    constexpr float kRounding = 0.1f, kLongestSwing = 3;
    constexpr float kBehindPins = 1; // until the ball has left the lane
    const float longest = (kRackCentre.z - record.ballThrowPos.z) / record.veloctyZ + kBehindPins +
                          (record.ballMoveData.empty() ? 0 : kLongestFall);
    const bool isInTime =
        IsNear(record.finishTime, told.finishTime, kRounding) &&
        IsNear(record.releaseTime, told.releaseTime, kClocks) &&
        record.releaseTime <= tuning.throwMaxTime + kClocks && record.throwTime >= record.releaseTime &&
        record.throwTime <= record.releaseTime + kLongestSwing && record.finishTime >= record.throwTime &&
        record.finishTime <= record.throwTime + longest;
    return isInTime ? nullptr : "its time";
}

// ---- the way to the pins, and how they fall

// By the formula of its way, the ball must come to a pin that stands, without leaving the lane.
const char* FindFaultOfWay(const PlaybackData& record, std::span<const StandingPin> pins,
                           const GameConfiguration& tuning) {
    constexpr float kSlack = 0.15f;
    if (record.ballMoveData.empty()) return "pins without a hit";
    const auto& [place, time] = record.ballMoveData.front();
    const ThrowParam thrown{record.velocityX, record.veloctyZ, record.acceleration};
    const float rolled = time - record.throwTime;
    if (!(rolled > 0)) return "its way";
    const auto at = [&](float seconds) {
        return LaneGeometry{}.PathPoint(record.ballThrowPos, thrown, seconds);
    };
    const float turnsAt = // where it is furthest to the side
        thrown.acceleration == 0 ? 0 : std::clamp(-thrown.velocityX / thrown.acceleration, 0.f, rolled);
    if (!IsNear(at(rolled).x, place.x, kSlack) || !IsNear(at(rolled).z, place.z, kStep) ||
        !IsNear(at(turnsAt).x, 0, tuning.laneHalfWidth + kSlack))
        return "its way";
    const auto isHit = [&](const StandingPin& pin) {
        return IsNear(pin.position, {place.x, pin.position.y, place.z},
                      record.ballRadius + kPinRadius + kStep);
    };
    return std::ranges::any_of(pins, isHit) ? nullptr : "a hit of nothing";
}

// Whether the ball or another pin was near this pin at that time.
bool IsReached(const PlaybackData& record, const StandingPin& pin, float time) {
    constexpr float kPinReach = 2 * kPinHeight + kStep;
    constexpr float kTogether = 0.03f; // pins may begin to fall in the same moment
    const bool isAfterHit = time >= record.ballHitPinTime() - kTogether;
    if (!isAfterHit) return false;
    const float ballReach = record.ballRadius + kPinHeight + kStep;
    if (IsNear(record.SampleBallMovePos(time), pin.position, ballReach)) return true;
    return std::ranges::any_of(record.pinMovementData, [&](const PinMovement& other) {
        return other && other->pinIndex != pin.pinIndex && !other->positionData.empty() &&
               other->positionData.front().t <= time + kTogether &&
               IsNear(other->SamplePosition(time), pin.position, kPinReach);
    });
}

// A pin that is said to have fallen must have been hit, and lie or be gone in the end.
const char* FindFaultOfPin(const PlaybackData& record, const StandingPin& pin) {
    constexpr float kDeckEnd = 0.38f, kSlack = 0.2f; // behind the middle of the rack, pins fall off the lane
    const PinMovement& movement = record.pinMovementData.at(std::size_t(pin.pinIndex));
    if (!movement || movement->positionData.empty() || movement->rotationData.empty())
        return "a pin that nothing touched";
    const auto& begin = movement->positionData.front();
    if (movement->pinIndex != pin.pinIndex || !IsNear(begin.v, pin.position, 2 * kStep))
        return "a pin from elsewhere";
    if (!IsReached(record, pin, begin.t)) return "a pin that nothing reached";
    const Vec3 base = movement->positionData.back().v;
    const Vec3 top = base + movement->rotationData.back().v * Vec3{0, kPinHeight, 0};
    const bool isGone = record.IsPinDeactive(pin.pinIndex) && base.z >= kRackCentre.z + kDeckEnd - kSlack;
    return isGone || IsPinDown(base, top, kRackCentre, Vec3::Right(), LaneSize().halfWidth)
               ? nullptr
               : "a pin that stands";
}

}

const char* FindFault(const ToldThrow& told, const ServerTables& tables, std::span<const EquipItem> owned,
                      const MatchLane& lane) {
    const auto bytes = engine::FromBase64(told.record);
    if (bytes && bytes->size() > kLongestRecord) return "too long a record";
    const auto record = bytes ? GameUtil::UnpackThrowData<PlaybackData>(*bytes) : std::nullopt;
    return record ? FindFault(*record, told, tables, owned, lane) : "no record";
}

const char* FindFault(const PlaybackData& record, const ToldThrow& told, const ServerTables& tables,
                      std::span<const EquipItem> owned, const MatchLane& lane) {
    if (record.pinStatus != told.pinStatus) return "other pins";
    // First of all, its speed: FindFaultOfTimes divides by it.
    if (const char* fault = FindFaultOfStart(record, told, tables, owned, lane)) return fault;
    if (const char* fault = FindFaultOfTimes(record, told, tables.tuning.game)) return fault;
    if (told.pinStatus == 0) return nullptr;
    const std::vector<StandingPin> pins = PlacePins(lane, told.standing);
    if (const char* fault = FindFaultOfWay(record, pins, tables.tuning.game)) return fault;
    for (const StandingPin& pin : pins)
        if (record.IsPinHit(pin.pinIndex))
            if (const char* fault = FindFaultOfPin(record, pin)) return fault;
    return nullptr;
}

int MostScore(Scoring scoring, int rounds, double seconds) {
    constexpr double kSecondsOfThrow = 3; // at least
    constexpr int kDominoPins = 100, kMostThrows = 10'000, kRack = (1 << kPinCount) - 1;
    int throws = int(std::clamp(seconds / kSecondsOfThrow, 0., double(kMostThrows)));
    if (scoring == Scoring::Strikes) return throws;
    if (scoring == Scoring::Domino) return std::min(throws, rounds) * kDominoPins;
    BowlingScoreKeeper scores(rounds); // of strikes alone, as far as there is time
    for (int round = 1; round <= rounds; round++)
        for (int thrown = 1; throws > 0 && !scores.IsRoundFinish(round); thrown++, throws--)
            scores.SetScoreMask(round, thrown, kRack);
    return scores.totalScore();
}

}
