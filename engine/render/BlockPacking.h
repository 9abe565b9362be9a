// Packs one block of 4 by 4 pixels as graphics cards read it. Internal to BlockImage.
#pragma once
#include "engine/render/BlockImage.h"

#include <array>

namespace engine {

inline constexpr int kBlockSide = 4, kBlockPixels = kBlockSide * kBlockSide;

using BlockPixel = std::array<float, 4>;                  // red, green, blue and alpha, from 0 to 255
using BlockPixels = std::array<BlockPixel, kBlockPixels>; // row by row
using BlockBytes = std::array<std::uint8_t, 16>;

BlockBytes PackBlock(const BlockPixels& pixels, BlockFormat format);

}
