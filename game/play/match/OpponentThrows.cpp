#include "game/play/match/OpponentThrows.h"

#include "common/wire/NetMsgHelper.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Digest.h"
#include "game/core/log/GameLog.h"
#include "game/play/match/ThrowMoves.h"

namespace game {

namespace {

constexpr std::size_t kMostOperations = 1000; // of one throw
constexpr float kLongestTurn = 60;            // seconds
constexpr float kLongestRoll = 15;            // seconds
constexpr float kFastest = 20;                // metres a second towards the pins
constexpr float kSteepest = 10;               // the same to the side
constexpr float kFurthestAcross = 1;          // metres from the middle of the lane
constexpr float kFurthestBack = 20;           // metres before the lane's origin, where a ball may be thrown
constexpr float kHall = 50;                   // metres: nothing in a record is further away

// Also for what is no number: that becomes `low`.
float Bounded(float value, float low, float high) { return value > low ? std::min(value, high) : low; }

bool IsInHall(const TimeStampParam<XVector3>& sample) { return sample.v.Length() < kHall; }

bool IsTimeSound(const PlaybackData& record) {
    const float rollEnd = record.ballMoveData.empty() ? record.finishTime : record.ballHitPinTime();
    return rollEnd > 0 && record.throwTime < kLongestTurn && rollEnd < record.throwTime + kLongestRoll &&
           record.finishTime < record.throwTime + kLongestTurn;
}

bool IsBallSound(const PlaybackData& record) {
    return record.ballRadius >= 0 && record.ballRadius < 1 && record.touchPos.Length() < kHall &&
           std::ranges::all_of(record.ballMoveData, IsInHall);
}

bool IsPinSound(const PinMovement& pin) {
    if (!pin) return true; // nothing has touched it
    const bool isWhole = pin->positionData.empty() == pin->rotationData.empty();
    return isWhole && std::ranges::all_of(pin->positionData, IsInHall);
}

bool CanBeShown(const PlaybackData& record) {
    return IsTimeSound(record) && IsBallSound(record) &&
           std::ranges::all_of(record.pinMovementData, IsPinSound);
}

// In place of a record that can't be shown: the ball rolls, and then the result comes at once.
PlaybackData WithoutRecord(const RoundPlaybackData::Throw& thrown) {
    constexpr float kSwing = 1;      // seconds
    constexpr float kWay = 17;       // metres to the pins
    constexpr float kUsualSpeed = 6; // metres a second
    const float speed = thrown.throwParam.velocityZ > 0 ? thrown.throwParam.velocityZ : kUsualSpeed;
    PlaybackData playback;
    playback.releaseTime = thrown.releaseTime;
    playback.throwTime = thrown.releaseTime + kSwing;
    playback.finishTime = playback.throwTime + kWay / speed;
    return playback;
}

template <class T> std::optional<T> Read(const ResponseWrapper& message, const char* error) {
    auto data = NetMsgHelper::GetResponseData<T>(message);
    if (!data) GameLog::LogError(error);
    return data;
}

}

RoundPlaybackData::Throw* OpponentThrows::Find(int round, int throwIndex) {
    const bool exists = round >= 1 && round <= int(rounds.size()) && throwIndex >= 1 && throwIndex <= 3;
    return exists ? &At(round, throwIndex) : nullptr;
}

void OpponentThrows::Take(const ResponseWrapper& message) {
    if (message.action == GetString(EMessageType::BallOperation)) {
        if (auto data = Read<BallOperationResponseData>(message, "Get ball operation response error"))
            TakeOperations(*data);
    } else if (message.action == GetString(EMessageType::RemoteThrowBall)) {
        if (auto data = Read<RemoteThrowResponseData>(message, "Get remote throw response error"))
            TakeThrow(*data);
    } else if (message.action == GetString(EMessageType::TransmitThrowData)) {
        if (auto data = Read<TransmitThrowDataResponseData>(message, "Get transmit throw data error"))
            TakeRecord(*data, message.extraData.value_or(""));
    }
}

// A message has moves of one throw. Which balls they name is checked where those are shown.
void OpponentThrows::TakeOperations(const BallOperationResponseData& data) {
    if (data.ballOperation.empty()) return;
    auto* thrown = Find(data.ballOperation[0].roundIndex, data.ballOperation[0].throwIndex);
    if (!thrown) return;
    auto& known = thrown->ballMoveDataList;
    for (BallMoveData move : data.ballOperation) {
        if (known.size() >= kMostOperations) return;
        move.time = Bounded(move.time, 0, kLongestTurn);
        if (!known.empty() && move.time < known.back().time) continue; // sent again
        move.posX = Bounded(move.posX, -kFurthestAcross, kFurthestAcross);
        move.posY = Bounded(move.posY, 0, 1);
        known.push_back(move);
    }
}

void OpponentThrows::TakeThrow(const RemoteThrowResponseData& data) {
    auto* thrown = Find(data.roundIndex, data.throwIndex);
    if (!thrown || thrown->throwReceived) return;
    ThrowParam& param = thrown->throwParam = data.throwParam;
    param.velocityZ = Bounded(param.velocityZ, 1, kFastest);
    for (float* across : {&param.velocityX, &param.acceleration, &param.velocityXOffset})
        *across = Bounded(*across, -kSteepest, kSteepest);
    thrown->throwPos = {Bounded(data.throwPos.x, -kFurthestAcross, kFurthestAcross),
                        Bounded(data.throwPos.y, 0, kFurthestAcross),
                        Bounded(data.throwPos.z, -kFurthestBack, 0)};
    thrown->releaseTime = Bounded(data.releaseTime, 0, kLongestTurn);
    thrown->timeout = data.isTimeout;
    thrown->throwReceived = true;
}

void OpponentThrows::TakeRecord(const TransmitThrowDataResponseData& data, const std::string& record) {
    auto* thrown = Find(data.roundIndex, data.throwIndex);
    const bool isKnown = thrown && thrown->playbackData && !thrown->isRecordBad;
    if (!thrown || isKnown) return;
    const auto bytes = engine::FromBase64(record);
    Keep(*thrown, bytes ? GameUtil::UnpackThrowData<PlaybackData>(*bytes) : std::nullopt, data.pinStatus);
}

void OpponentThrows::Keep(RoundPlaybackData::Throw& thrown, std::optional<PlaybackData> playback, int pins) {
    thrown.isRecordBad = !playback || !CanBeShown(*playback);
    if (thrown.isRecordBad) {
        GameLog::LogError("Get transmit throw data error");
        playback = WithoutRecord(thrown);
    }
    playback->pinStatus = pins; // what the server counts
    thrown.playbackData = std::move(playback);
}

void OpponentThrows::Take(int round, int throwIndex, const ThrowDataResponse& reply) {
    auto* thrown = Find(round, throwIndex);
    if (!thrown || thrown->throwReceived) return;
    const std::string bytes(reply.throwData.begin(), reply.throwData.end());
    const auto data = GameUtil::UnpackThrowData<ThrowData>(bytes).value_or(ThrowData());
    thrown->chooseBallIndexList = data.chooseBallIndexList;
    TakeOperations({MovesOf(data, round, throwIndex)});
    TakeThrow({.roundIndex = round,
               .throwIndex = throwIndex,
               .releaseTime = data.releaseTime,
               .throwPos = data.ballThrowPos,
               .isTimeout = reply.isTimeout,
               .throwParam = {.velocityX = data.velocityX,
                              .velocityZ = data.veloctyZ,
                              .acceleration = data.acceleration,
                              .stickRatio = data.stickRatio}});
    if (!reply.isTimeout) Keep(*thrown, ToPlayback(data), reply.pinStatus);
}

}
