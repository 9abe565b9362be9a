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

constexpr float kPinWidth = 0.0605f, kPinHeight = 0.38f;
constexpr float kStep = 0.25f; // that balls and pins fly between two samples, and some more

bool IsNear(float a, float b, float distance) { return std::abs(a - b) <= distance; } // not for NaN
bool IsNear(Vec3 a, Vec3 b, float distance) { return (a - b).Length() <= distance; }

// Clubs add to it, or have done so until lately.
bool CanBeOf(const EquipItem& item, const ServerTables& tables, float radius, float speed) {
    constexpr float kRounding = 0.01f;
    const auto* row = tables.Find<EquipmentData>(item.id);
    if (!row || row->equipType != EquipType::Ball) return false;
    int clubBonus = 0;
    for (const ClubBuffData& buff : tables.GetAllData<ClubBuffData>())
        clubBonus = std::max(clubBonus, buff.attributeAdd);
    const auto scales = AttributeScales::Of(tables.Global());
    const EquipAttributeInfo least = ComputeAttributes(*row, item.level, 0, scales),
                             most = ComputeAttributes(*row, item, clubBonus, scales);
    return radius >= kBallRadius * GameUtil::GetBallSize(least.RealSize()) * (1 - kRounding) &&
           radius <= kBallRadius * GameUtil::GetBallSize(most.RealSize()) * (1 + kRounding) &&
           speed <= GameUtil::GetBallSpeed(most.RealSpeed()) * (1 + kRounding);
}

const char* FindFaultOfStart(const PlaybackData& record, const ToldThrow& told, const ServerTables& tables,
                             std::span<const EquipItem> owned, const MatchLane& lane) {
    constexpr float kRounding = 0.01f, kBeside = 0.1f, kMuch = 1.05f, kMostDrift = 0.02f;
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
    if (std::ranges::none_of(owned, [&](const EquipItem& item) {
            return CanBeOf(item, tables, record.ballRadius, thrown.velocityZ);
        }))
        return "its ball";
    return nullptr;
}

const char* FindFaultOfTimes(const PlaybackData& record, const ToldThrow& told,
                             const GameConfiguration& tuning) {
    constexpr float kClocks = 5, kRounding = 0.1f, kLongestSwing = 3, kBehindPins = 1;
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

// By its formula the ball comes to a pin that stands, without leaving the lane.
const char* FindFaultOfWay(const PlaybackData& record, std::span<const StandingPin> pins,
                           const GameConfiguration& tuning) {
    constexpr float kSlack = 0.15f;
    if (record.ballMoveData.empty()) return "pins without a hit";
    const auto& [place, time] = record.ballMoveData.front();
    const ThrowParam thrown{record.velocityX, record.veloctyZ, record.acceleration};
    const float rolled = time - record.throwTime;
    const auto at = [&](float seconds) {
        return LaneGeometry{}.PathPoint(record.ballThrowPos, thrown, seconds);
    };
    const float turn =
        thrown.acceleration == 0 ? 0 : std::clamp(-thrown.velocityX / thrown.acceleration, 0.f, rolled);
    if (!(rolled > 0) || !IsNear(at(rolled).x, place.x, kSlack) || !IsNear(at(rolled).z, place.z, kStep) ||
        !IsNear(at(turn).x, 0, tuning.laneHalfWidth + kSlack))
        return "its way";
    const auto isHit = [&](const StandingPin& pin) {
        return IsNear(pin.position, {place.x, pin.position.y, place.z},
                      record.ballRadius + kPinWidth + kStep);
    };
    return std::ranges::any_of(pins, isHit) ? nullptr : "a hit of nothing";
}

// The ball or another pin was there when it began to move, and it lies as claimed.
const char* FindFaultOfPin(const PlaybackData& record, const StandingPin& pin) {
    constexpr float kReach = 2 * kPinHeight + kStep, kTogether = 0.03f;
    constexpr float kDeckEnd = 0.38f, kBehind = 0.2f;
    const PinMovement& movement = record.pinMovementData[std::size_t(pin.pinIndex)];
    if (!movement || movement->positionData.empty() || movement->rotationData.empty())
        return "a pin that nothing touched";
    if (movement->pinIndex != pin.pinIndex ||
        !IsNear(movement->positionData.front().v, pin.position, 2 * kStep))
        return "a pin from elsewhere";
    const float hit = movement->positionData.front().t;
    const bool isHit =
        hit >= record.ballHitPinTime() - kTogether &&
        (IsNear(record.SampleBallMovePos(hit), pin.position, record.ballRadius + kPinHeight + kStep) ||
         std::ranges::any_of(record.pinMovementData, [&](const PinMovement& other) {
             return other && other->pinIndex != pin.pinIndex && !other->positionData.empty() &&
                    other->positionData.front().t <= hit + kTogether &&
                    IsNear(other->SamplePosition(hit), pin.position, kReach);
         }));
    if (!isHit) return "a pin that nothing reached";
    const Vec3 base = movement->positionData.back().v,
               top = base + movement->rotationData.back().v * Vec3{0, kPinHeight, 0};
    const bool isGone = record.IsPinDeactive(pin.pinIndex) && base.z >= kRackCentre.z + kDeckEnd - kBehind;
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
    constexpr double kShortestThrow = 3;
    constexpr int kDominoPins = 100, kMost = 10'000, kRack = (1 << kPinCount) - 1;
    int throws = int(std::clamp(seconds / kShortestThrow, 0., double(kMost)));
    if (scoring == Scoring::Strikes) return throws;
    if (scoring == Scoring::Domino) return std::min(throws, rounds) * kDominoPins;
    BowlingScoreKeeper scores(rounds);
    for (int round = 1; round <= rounds; round++)
        for (int thrown = 1; throws > 0 && !scores.IsRoundFinish(round); thrown++, throws--)
            scores.SetScoreMask(round, thrown, kRack);
    return scores.totalScore();
}

}
