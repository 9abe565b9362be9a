// Curves of movement: how far something has come, from 0 to 1, at a time from 0 to 1. Most tweens have one.
#pragma once
#include <cstdint>
#include <span>

namespace engine {

// Templates store these numbers.
// clang-format off
enum class Ease : std::uint8_t {
    Default, // OutQuad
    Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint,
    InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc,
    InElastic, OutElastic, InOutElastic,
    InBack, OutBack, InOutBack,
    InBounce, OutBounce, InOutBounce,
    Flash, InFlash, OutFlash, InOutFlash // there and back several times: evenly, growing, fading, both
};
// clang-format on
std::span<const char* const> NamesOf(Ease); // "out-back"

float Apply(Ease ease, float time);

}
