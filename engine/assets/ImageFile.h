// Reads and writes images in memory: PNG and JPEG, also from strangers, and QOI for the game's own.
#pragma once
#include "engine/render/ImageData.h"

#include <optional>
#include <string>
#include <string_view>

namespace engine {

inline constexpr int kWidestImage = 8192;

// Of PNG or JPEG. Nothing when the data is damaged, or has more than `widest` pixels on a side.
std::optional<ImageData> DecodeImage(std::string_view data, int widest = kWidestImage);
// The image's pixels as most formats have them: in ImageData, colours are multiplied by alpha.
std::vector<std::uint8_t> StraightPixels(const ImageData& image);
std::string EncodePng(const ImageData& image);  // empty if it fails, as the next
std::string EncodeJpeg(const ImageData& image); // small, and without alpha

// Exact and quick to read. Nothing when the data is damaged.
std::optional<ImageData> DecodeQoi(std::string_view data);
struct ImageSize {
    int width = 0, height = 0;
};
ImageSize ReadQoiSize(std::string_view data); // 0 by 0 when damaged
std::string EncodeQoi(const ImageData& image);

}
