// A curve through keys with tangents, as tuning assets describe them.
#pragma once
#include "engine/base/Fields.h"

namespace engine {

class Curve {
public:
    struct Key {
        float time = 0, value = 0, inTangent = 0, outTangent = 0;
        FIELDS(time, value, inTangent, outTangent)
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}
    // Straight lines between points.
    static Curve Lines(std::vector<Vec2> points);

    float At(float time) const; // clamped to the first and last key; 0 without keys
    float Duration() const { return keys.empty() ? 0 : keys.back().time; }

    std::vector<Key> keys; // ascending in time
};

}
