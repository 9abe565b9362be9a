#include "engine/assets/ImageFile.h"

#include <climits>
#include <cstdlib>
#include <memory>
#include <png.h>
#define QOI_IMPLEMENTATION
#define QOI_NO_STDIO
#include <qoi.h>
#include <turbojpeg.h>

namespace engine {

namespace {

using Qoi = std::unique_ptr<void, void (*)(void*)>;

ImageData Blank(int width, int height) {
    return {width, height, std::vector<std::uint8_t>(std::size_t(width) * height * 4)};
}

bool IsWithin(std::int64_t width, std::int64_t height, int widest) {
    return width > 0 && height > 0 && width <= widest && height <= widest;
}

// Of four bytes, the highest first.
std::uint32_t ReadNumber(std::string_view data, std::size_t at) {
    std::uint32_t number = 0;
    for (const char byte : data.substr(at, 4)) number = number << 8 | std::uint8_t(byte);
    return number;
}

void MultiplyByAlpha(ImageData& image) {
    for (std::size_t i = 0; i < image.pixels.size(); i += 4) {
        std::uint8_t* pixel = &image.pixels[i];
        for (int c = 0; c < 3; c++) pixel[c] = std::uint8_t((pixel[c] * pixel[3] + 127) / 255);
    }
}

// ---- PNG

constexpr std::string_view kPngStart = "\x89PNG\r\n\x1a\n";

// Without texts, colour profiles and the like, which could unpack to gigabytes.
std::string WithoutExtras(std::string_view png) {
    constexpr std::size_t kFrame = 12; // of each chunk: its length and kind, and a sum behind it
    std::string out(kPngStart);
    std::size_t at = kPngStart.size();
    while (at + kFrame <= png.size()) {
        const std::string_view kind = png.substr(at + 4, 4);
        const std::size_t size = std::size_t(ReadNumber(png, at)) + kFrame;
        if (kind == "IHDR" || kind == "PLTE" || kind == "tRNS" || kind == "IDAT" || kind == "IEND")
            out += png.substr(at, size);
        at += size;
    }
    return out;
}

std::optional<ImageData> DecodePng(std::string_view data, int widest) {
    const std::string png = WithoutExtras(data);
    png_image format{.version = PNG_IMAGE_VERSION};
    const std::unique_ptr<png_image, void (*)(png_image*)> end(&format, png_image_free);
    if (!png_image_begin_read_from_memory(&format, png.data(), png.size())) return std::nullopt;
    if (!IsWithin(format.width, format.height, widest)) return std::nullopt;
    format.format = PNG_FORMAT_RGBA;
    format.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    ImageData image = Blank(int(format.width), int(format.height));
    if (!png_image_finish_read(&format, nullptr, image.pixels.data(), 0, nullptr)) return std::nullopt;
    MultiplyByAlpha(image);
    return image;
}

// ---- JPEG

using Jpeg = std::unique_ptr<void, int (*)(tjhandle)>;

// Each scan goes through the whole picture again, though it may take a few bytes only. Usual are ten.
bool HasFewScans(std::string_view data) {
    constexpr int kMost = 64;
    constexpr std::string_view kScan = "\xff\xda";
    int count = 0;
    for (std::size_t at = data.find(kScan); at != data.npos; at = data.find(kScan, at + kScan.size()))
        count++;
    return count <= kMost;
}

std::optional<ImageData> DecodeJpeg(std::string_view data, int widest) {
    const Jpeg decoder(tjInitDecompress(), tjDestroy);
    const auto* bytes = reinterpret_cast<const unsigned char*>(data.data());
    int width = 0, height = 0, sampling = 0, space = 0;
    if (!HasFewScans(data) ||
        tjDecompressHeader3(decoder.get(), bytes, data.size(), &width, &height, &sampling, &space) != 0)
        return std::nullopt;
    if (!IsWithin(width, height, widest)) return std::nullopt;
    const bool isPrinted = space == TJCS_CMYK || space == TJCS_YCCK;
    ImageData image = Blank(width, height);
    const int result = tjDecompress2(decoder.get(), bytes, data.size(), image.pixels.data(), width, 0, height,
                                     isPrinted ? TJPF_CMYK : TJPF_RGBA, 0);
    const bool isUsable = result == 0 || tjGetErrorCode(decoder.get()) == TJERR_WARNING;
    if (!isUsable) return std::nullopt;
    if (isPrinted) { // cyan, magenta and yellow, darkened by black as colours are by alpha
        MultiplyByAlpha(image);
        for (std::size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
    }
    return image;
}

}

std::optional<ImageData> DecodeImage(std::string_view data, int widest) {
    return data.starts_with(kPngStart) ? DecodePng(data, widest) : DecodeJpeg(data, widest);
}

std::vector<std::uint8_t> StraightPixels(const ImageData& image) {
    std::vector<std::uint8_t> straight = image.pixels;
    for (std::size_t i = 0; i < straight.size(); i += 4) {
        const int alpha = straight[i + 3];
        if (alpha == 0) continue; // it has no colour
        for (int c = 0; c < 3; c++)
            straight[i + c] = std::uint8_t(std::min(255, (straight[i + c] * 255 + alpha / 2) / alpha));
    }
    return straight;
}

std::string EncodePng(const ImageData& image) {
    const std::vector<std::uint8_t> straight = StraightPixels(image);
    png_image format{.version = PNG_IMAGE_VERSION,
                     .width = png_uint_32(image.width),
                     .height = png_uint_32(image.height),
                     .format = PNG_FORMAT_RGBA};
    std::size_t size = PNG_IMAGE_PNG_SIZE_MAX(format);
    std::string out(size, '\0');
    if (!png_image_write_to_memory(&format, out.data(), &size, 0, straight.data(), 0, nullptr)) size = 0;
    out.resize(size);
    return out;
}

std::string EncodeJpeg(const ImageData& image) {
    constexpr int kQuality = 91;
    const Jpeg encoder(tjInitCompress(), tjDestroy);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    const int result = tjCompress2(encoder.get(), image.pixels.data(), image.width, 0, image.height,
                                   TJPF_RGBX, &bytes, &size, TJSAMP_444, kQuality, 0);
    const std::unique_ptr<unsigned char, void (*)(unsigned char*)> data(bytes, tjFree);
    if (result != 0) return {};
    return {reinterpret_cast<const char*>(bytes), size};
}

std::optional<ImageData> DecodeQoi(std::string_view data) {
    const ImageSize size = ReadQoiSize(data);
    if (size.width == 0) return std::nullopt;
    qoi_desc format{};
    const Qoi pixels(qoi_decode(data.data(), int(data.size()), &format, 4), std::free);
    if (!pixels) return std::nullopt;
    const auto* bytes = static_cast<const std::uint8_t*>(pixels.get());
    return ImageData{size.width, size.height, {bytes, bytes + std::size_t(size.width) * size.height * 4}};
}

ImageSize ReadQoiSize(std::string_view data) {
    constexpr std::size_t kFrame = 14 + 8;   // bytes of the header and the end
    constexpr std::size_t kMostPerByte = 62; // pixels, of a run of the same colour
    if (!data.starts_with("qoif") || data.size() <= kFrame || data.size() > INT_MAX) return {};
    const std::uint32_t width = ReadNumber(data, 4), height = ReadNumber(data, 8);
    if (!IsWithin(width, height, kWidestImage)) return {};
    const bool canBeThere = std::size_t(width) * height <= (data.size() - kFrame) * kMostPerByte;
    return canBeThere ? ImageSize{int(width), int(height)} : ImageSize{};
}

std::string EncodeQoi(const ImageData& image) {
    qoi_desc format{unsigned(image.width), unsigned(image.height), 4, QOI_SRGB};
    int size = 0;
    const Qoi data(qoi_encode(image.pixels.data(), &format, &size), std::free);
    return {static_cast<const char*>(data.get()), std::size_t(size)};
}

}
