// Records of throws have places and rotations at some moments only. This finds them for any time in between.
#pragma once
#include "common/lane/ThrowRecords.h"

namespace game {

inline float Blend(float a, float b, float t) { return engine::Lerp(a, b, t); }
inline XVector3 Blend(const XVector3& a, const XVector3& b, float t) { return engine::Lerp(a, b, t); }
inline XQuaternion Blend(const XQuaternion& a, const XQuaternion& b, float t) {
    // b and -b are the same rotation. One of them is nearer to a.
    const float side = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w < 0 ? -1.f : 1.f;
    const auto mix = [=](float from, float to) { return engine::Lerp(from, to * side, t); };
    return XQuaternion{mix(a.x, b.x), mix(a.y, b.y), mix(a.z, b.z), mix(a.w, b.w)}.Normalized();
}

// `samples` must have at least one, and be in the order of their times. Before the first and after the last,
// it is theirs.
template <class T> T SampleAt(const std::vector<TimeStampParam<T>>& samples, float t) {
    if (t < samples.front().t) return samples.front().v;
    for (std::size_t i = 0; i + 1 < samples.size(); i++) {
        const auto &from = samples[i], &to = samples[i + 1];
        if (from.t <= t && t < to.t) return Blend(from.v, to.v, (t - from.t) / (to.t - from.t));
    }
    return samples.back().v;
}

}
