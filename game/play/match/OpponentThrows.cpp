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
constexpr float kFastest = 20, kSteepest = 10, kFurthestAcross = 1;

float Bounded(float value, float low, float high) { return value > low ? std::min(value, high) : low; }

// It ends soon after its throw, and nothing in it leaves the hall or is told in part.
bool CanBeShown(const PlaybackData& record) {
    constexpr float kLongest = 15, kHall = 50;
    const float end = record.ballMoveData.empty() ? record.finishTime : record.ballHitPinTime();
    const auto isInside = [](auto& sample) { return sample.v.Length() < kHall; };
    return end > 0 && record.throwTime < kLongestTurn && end < record.throwTime + kLongest &&
           record.finishTime < record.throwTime + kLongestTurn && record.ballRadius >= 0 &&
           record.ballRadius < 1 && record.touchPos.Length() < kHall &&
           std::ranges::all_of(record.ballMoveData, isInside) &&
           std::ranges::all_of(
               record.pinMovementData,
               [&](const PinMovement& pin) {
                   return !pin || (pin->positionData.empty() == pin->rotationData.empty() &&
                                   std::ranges::all_of(pin->positionData, isInside));
               });
}

// The ball rolls, and then one sees what fell.
PlaybackData WithoutRecord(const RoundPlaybackData::Throw& thrown) {
    constexpr float kSwing = 1, kWay = 17, kUsualSpeed = 6;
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
                        Bounded(data.throwPos.y, 0, kFurthestAcross), Bounded(data.throwPos.z, -20, 0)};
    thrown->releaseTime = Bounded(data.releaseTime, 0, kLongestTurn);
    thrown->timeout = data.isTimeout;
    thrown->throwReceived = true;
}

void OpponentThrows::TakeRecord(const TransmitThrowDataResponseData& data, const std::string& record) {
    auto* thrown = Find(data.roundIndex, data.throwIndex);
    if (!thrown || (thrown->playbackData && !thrown->isRecordBad)) return;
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
