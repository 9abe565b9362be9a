// Encoded images in memory: PNG and JPEG from outside, QOI and JPEG from the asset build.
#pragma once
#include "engine/render/ImageData.h"

#include <optional>
#include <string>
#include <string_view>

namespace engine {

// Nothing when the data is damaged or larger than 8192 on a side.
std::optional<ImageData> DecodeImage(std::string_view data);
struct ImageSize {
    int width = 0, height = 0;
};
ImageSize ReadImageSize(std::string_view data); // 0 by 0 when damaged
std::string EncodePng(const ImageData& image);
// For the asset build. QOI is exact and quick to read, JPEG small and without alpha.
std::string EncodeQoi(const ImageData& image);
std::string EncodeJpeg(const ImageData& image);

}
