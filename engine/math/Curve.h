// A smooth curve through keys, each with the slope before and after it, as tuning assets describe them.
#pragma once
#include "engine/base/Fields.h"

namespace engine {

class Curve {
public:
    struct Key {
        float time = 0, value = 0;
        float inTangent = 0, outTangent = 0; // slopes: value per time
        FIELDS(time, value, inTangent, outTangent)
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys) : keys(std::move(keys)) {}
    // Straight lines between these points: time and value.
    static Curve Lines(std::vector<Vec2> points);

    float At(float time) const; // before the first key and after the last, their value; 0 without keys
    float Duration() const { return keys.empty() ? 0 : keys.back().time; }

    std::vector<Key> keys; // ascending in time
};

}
