// Pictures as graphics cards keep them packed: a quarter of the memory, in blocks of 4 by 4 pixels, with
// their mipmaps. Packing takes some tenths of a second, so its result is kept on the disk. None of the
// system's libraries packs BC7.
#pragma once
#include "engine/render/ImageData.h"

#include <optional>
#include <stop_token>
#include <string>
#include <string_view>

namespace engine {

enum class BlockFormat : std::int32_t {
    Bptc, // of desktops, also known as BC7
    Astc  // of phones
};

struct BlockImage {
    BlockFormat format{};
    int width = 0, height = 0;
    std::vector<std::vector<std::uint8_t>> levels; // each half as large as the one before, down to one pixel
    bool IsEmpty() const { return levels.empty(); }
};

// Empty when it was told to stop.
BlockImage PackBlocks(const ImageData& image, BlockFormat format, const std::stop_token& stop = {});
std::string EncodeBlocks(const BlockImage& image);
std::optional<BlockImage> DecodeBlocks(std::string_view data); // nothing when damaged

}
