// Pictures as graphics cards can keep them: in blocks of 4 by 4 pixels, which take a quarter of the memory.
// Packing takes some tenths of a second, so PackedPictures keeps the result on the disk. None of the system's
// libraries can pack BC7.
#pragma once
#include "engine/render/ImageData.h"

#include <algorithm>
#include <optional>
#include <stop_token>
#include <string>
#include <string_view>

namespace engine {

// The width or height of the next smaller copy of a picture.
constexpr int HalfSide(int side) { return std::max(1, side / 2); }

enum class BlockFormat : std::int32_t {
    Bptc, // of desktops, also known as BC7
    Astc  // of phones
};

struct BlockImage {
    BlockFormat format{};
    int width = 0, height = 0;
    // The picture, and copies for where it is seen from afar, down to a single pixel.
    std::vector<std::vector<std::uint8_t>> levels;
    bool IsEmpty() const { return levels.empty(); }
};

// Empty when it was told to stop.
BlockImage PackBlocks(const ImageData& image, BlockFormat format, const std::stop_token& stop = {});

// As a file, and from one; nothing when that is damaged.
std::string EncodeBlocks(const BlockImage& image);
std::optional<BlockImage> DecodeBlocks(std::string_view data);

}
