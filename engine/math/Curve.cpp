#include "engine/math/Curve.h"

namespace engine {

Curve Curve::Lines(std::vector<Vec2> points) {
    std::vector<Key> keys(points.size());
    for (std::size_t i = 0; i < points.size(); i++) {
        keys[i].time = points[i].x;
        keys[i].value = points[i].y;
        if (i == 0) continue;
        const float span = points[i].x - points[i - 1].x;
        const float slope = span > 0 ? (points[i].y - points[i - 1].y) / span : 0;
        keys[i - 1].outTangent = slope;
        keys[i].inTangent = slope;
    }
    return Curve(std::move(keys));
}

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    if (time <= keys.front().time) return keys.front().value;
    if (!(time < keys.back().time)) return keys.back().value; // also if it is no number
    // Never the first key or the end, even of unsorted ones, and later than the one before: `span` isn't 0.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    const Key &a = next[-1], &b = *next;
    const float span = b.time - a.time;
    // A cubic Hermite spline.
    const float t = (time - a.time) / span, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * span * a.outTangent +
           (-2 * t3 + 3 * t2) * b.value + (t3 - t2) * span * b.inTangent;
}

}
