/*
 * Turns a time into progress along a curve. Apply handles Default, Linear and the flashes first,
 * then splits the number of any other ease into a family and a direction. In has the formula of
 * each family, and the other directions mirror it. This arithmetic and the names both rest on the
 * order of the Ease enum.
 */
#include "engine/tween/Ease.h"

#include "engine/math/Vectors.h"

namespace engine {

std::span<const char* const> NamesOf(Ease) {
    static constexpr const char* names[] = {
        "default",     "linear",         "in-sine",  "out-sine",  "in-out-sine",  "in-quad",
        "out-quad",    "in-out-quad",    "in-cubic", "out-cubic", "in-out-cubic", "in-quart",
        "out-quart",   "in-out-quart",   "in-quint", "out-quint", "in-out-quint", "in-expo",
        "out-expo",    "in-out-expo",    "in-circ",  "out-circ",  "in-out-circ",  "in-elastic",
        "out-elastic", "in-out-elastic", "in-back",  "out-back",  "in-out-back",  "in-bounce",
        "out-bounce",  "in-out-bounce",  "flash",    "in-flash",  "out-flash",    "in-out-flash"};
    // Checks the count only; two names in the wrong order would still compile.
    static_assert(std::size(names) == std::size_t(Ease::InOutFlash) + 1);
    return names;
}

namespace {

// In the order of Ease, which has three of each: in, out, and both.
enum Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Elastic, Back, Bounce };
static_assert(int(Ease::InBounce) == int(Ease::InSine) + 3 * Bounce);

constexpr float kOvershoot = 1.70158f, kOvershootOfBoth = 2.59491f; // of Back: a tenth of the way

// Falls, then hops three times, each lower than the one before.
float BounceOut(float t) {
    constexpr float kHeight = 7.5625f, kWidth = 2.75f;
    // A parabola whose lowest point is floor, at center / kWidth. The branches below join at 1: at
    // t = 2 / 2.75 one gives 0.25 + 0.75 and the next 0.0625 + 0.9375.
    const auto hop = [&](float center, float floor) {
        const float from = t - center / kWidth;
        return kHeight * from * from + floor;
    };
    if (t < 1 / kWidth) return hop(0, 0);
    if (t < 2 / kWidth) return hop(1.5f, 0.75f);
    if (t < 2.5f / kWidth) return hop(2.25f, 0.9375f);
    return hop(2.625f, 0.984375f);
}

float In(Family family, float t, float overshoot) {
    switch (family) {
    case Sine:
        return 1 - std::cos(t * kPi / 2);
    case Quad:
        return t * t;
    case Cubic:
        return t * t * t;
    case Quart:
        return t * t * t * t;
    case Quint:
        return t * t * t * t * t;
    case Expo:
        // exp2(-10) is about 0.001, so the start needs a 0 of its own.
        return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case Circ:
        return 1 - std::sqrt(std::max(0.f, 1 - t * t));
    case Elastic:
        return -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * kPi / 0.3f);
    case Back:
        return t * t * ((overshoot + 1) * t - overshoot);
    case Bounce:
        return 1 - BounceOut(1 - t);
    }
    return t;
}

float ApplyFlash(Ease ease, float t) {
    constexpr float kStrokes = 4;
    // The wave peaks at t = 0.25 and 0.75 and is 0 again at 0.5 and 1, so a flash ends where it
    // began.
    const float stroke = std::fmod(t * kStrokes, 2.f);
    const float wave = stroke < 1 ? stroke : 2 - stroke; // there and back
    switch (ease) {
    case Ease::InFlash:
        return wave * t;
    case Ease::OutFlash:
        return wave * (1 - t);
    case Ease::InOutFlash:
        return wave * std::sin(t * kPi);
    default:
        return wave;
    }
}

}

float Apply(Ease ease, float t) {
    if (ease == Ease::Default) ease = Ease::OutQuad;
    if (ease == Ease::Linear) return t;
    if (ease >= Ease::Flash) return ApplyFlash(ease, t);
    // Makes the ends exact for the curves below; Linear and the flashes have returned by now,
    // unclamped.
    if (t <= 0) return 0;
    if (t >= 1) return 1;
    // OutBack is 25 after InSine: 25 / 3 gives 8, which is Back, and the remainder 1 means out.
    const int index = int(ease) - int(Ease::InSine);
    const Family family = Family(index / 3);
    switch (index % 3) {
    case 0: // in
        return In(family, t, kOvershoot);
    case 1: // out
        return 1 - In(family, 1 - t, kOvershoot);
    default: // both
        // Halving the curve also halves Back's overshoot, hence the larger constant.
        return t < 0.5f ? In(family, 2 * t, kOvershootOfBoth) / 2
                        : 1 - In(family, 2 - 2 * t, kOvershootOfBoth) / 2;
    }
}

}
