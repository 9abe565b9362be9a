#include "common/lane/MatchThrowRecords.h"

#include "common/lane/Sampling.h"
#include "common/lane/ThrowUtil.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace game {

std::optional<float> ThrowData::SampleBallHorizonPos(const std::vector<TimeStampParam<float>>& samples,
                                                     float t) {
    if (!samples.empty()) return SampleAt(samples, t);
    engine::LogError("Empty ball adjust data");
    return {};
}

std::string ToString(const ThrowData& d) {
    const auto vector = [](XVector3 v) { return engine::Concat("(", v.x, ", ", v.y, ", ", v.z, ")"); };
    return engine::Concat("[roundElapsedTime/", d.roundEnterElapsedTime, "] [releaseTime/", d.releaseTime,
                          "] [throwTime/", d.throwTime, "] [velocityX/", d.velocityX, "] [velocityZ/",
                          d.veloctyZ, "] [acceleration/", d.acceleration, "] [stickRatio/",
                          ToString(d.stickRatio), "] [enterGutterTime/", d.enterGutterTime, "] [finishTime/",
                          d.finishTime, "] [pinStatus/", d.pinStatus, "] [pinActiveStatus/",
                          d.pinActiveStatus, "] [ballThrowPos/", vector(d.ballThrowPos), "]");
}

ThrowData ToThrowData(const PlaybackData& playback) {
    ThrowData data;
    static_cast<ThrowCourse&>(data) = playback;
    return data;
}

PlaybackData ToPlayback(const ThrowData& data) {
    PlaybackData playback;
    static_cast<ThrowCourse&>(playback) = data;
    if (!data.ballMoveData.empty()) playback.touchPos = data.ballMoveData.front().v;
    return playback;
}

void RoundThrowData::SetThrowPinStatus(int throwIndex, int mask) {
    if (Has(throwIndex)) throws[throwIndex - 1].pinStatus = mask;
}
int RoundThrowData::GetThrowPinStatus(int throwIndex) const {
    return Has(throwIndex) ? throws[throwIndex - 1].pinStatus : 0;
}
bool RoundThrowData::IsPinHit(int throwIndex, int pin) const {
    return GameUtil::IsBitMasked(GetThrowPinStatus(throwIndex), pin);
}
int RoundThrowData::GetThrowScore(int throwIndex) const {
    return GameUtil::GetScore(GetThrowPinStatus(throwIndex));
}

}
