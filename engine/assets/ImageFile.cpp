#include "engine/assets/ImageFile.h"

#include <cstdlib>
#include <memory>

#define QOI_IMPLEMENTATION
#define QOI_NO_STDIO
#include <qoi.h>
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

namespace engine {

namespace {

constexpr int kLargest = 8192;
using Pixels = std::unique_ptr<std::uint8_t, void (*)(void*)>;

ImageData Take(int width, int height, const Pixels& pixels) {
    return {width, height, {pixels.get(), pixels.get() + std::size_t(width) * height * 4}};
}

std::uint8_t Multiply(int a, int b) { return std::uint8_t((a * b + 127) / 255); }

void Append(void* text, void* data, int size) {
    static_cast<std::string*>(text)->append(static_cast<const char*>(data), std::size_t(size));
}

}

std::optional<ImageData> DecodeImage(std::string_view data) {
    ImageSize size = ReadImageSize(data);
    if (!size.width) return {};
    if (data.starts_with("qoif")) { // premultiplied already
        qoi_desc format{};
        Pixels pixels(static_cast<std::uint8_t*>(qoi_decode(data.data(), int(data.size()), &format, 4)),
                      std::free);
        if (!pixels) return {};
        return Take(size.width, size.height, pixels);
    }
    auto* bytes = reinterpret_cast<const stbi_uc*>(data.data());
    int width = 0, height = 0, channels = 0;
    Pixels pixels(stbi_load_from_memory(bytes, int(data.size()), &width, &height, &channels, 4), std::free);
    if (!pixels) return {};
    ImageData image = Take(width, height, pixels);
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
        std::uint8_t* pixel = &image.pixels[i];
        for (int c = 0; c < 3; c++) pixel[c] = Multiply(pixel[c], pixel[3]);
    }
    return image;
}

ImageSize ReadImageSize(std::string_view data) {
    auto* bytes = reinterpret_cast<const stbi_uc*>(data.data());
    ImageSize size;
    int channels = 0;
    if (data.starts_with("qoif") && data.size() > 12) {
        auto number = [&](int at) {
            return bytes[at] << 24 | bytes[at + 1] << 16 | bytes[at + 2] << 8 | bytes[at + 3];
        };
        size = {number(4), number(8)};
    } else if (!stbi_info_from_memory(bytes, int(data.size()), &size.width, &size.height, &channels)) {
        return {};
    }
    bool sound = size.width > 0 && size.height > 0 && size.width <= kLargest && size.height <= kLargest;
    return sound ? size : ImageSize{};
}

std::string EncodePng(const ImageData& image) {
    std::vector<std::uint8_t> straight = image.pixels;
    for (std::size_t i = 0; i < straight.size(); i += 4) {
        int alpha = straight[i + 3];
        for (int c = 0; alpha && c < 3; c++)
            straight[i + c] = std::uint8_t(std::min(255, (straight[i + c] * 255 + alpha / 2) / alpha));
    }
    std::string out;
    stbi_write_png_to_func(Append, &out, image.width, image.height, 4, straight.data(), image.width * 4);
    return out;
}

std::string EncodeQoi(const ImageData& image) {
    qoi_desc format{unsigned(image.width), unsigned(image.height), 4, QOI_SRGB};
    int size = 0;
    std::unique_ptr<void, void (*)(void*)> data(qoi_encode(image.pixels.data(), &format, &size), std::free);
    return {static_cast<const char*>(data.get()), std::size_t(size)};
}

std::string EncodeJpeg(const ImageData& image) {
    constexpr int kQuality = 91; // the least that keeps colours as sharp as light
    std::string out;
    stbi_write_jpg_to_func(Append, &out, image.width, image.height, 4, image.pixels.data(), kQuality);
    return out;
}

}
