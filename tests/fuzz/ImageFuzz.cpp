// Pictures come from strangers: whatever they hold must be refused or read, soon and within bounds.
#include "engine/assets/ImageFile.h"

#include <algorithm>
#include <cstring>
#include <zlib.h>

using namespace engine;

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

namespace {

constexpr int kWidest = 512;
constexpr std::size_t kSmallest = 22; // bytes of any picture; with fewer, the fuzzer begins anew

// A small picture in one of the formats, from which changes begin.
std::string Sample(unsigned seed) {
    ImageData image{24, 16, std::vector<std::uint8_t>(24 * 16 * 4)};
    for (std::size_t i = 0; i < image.pixels.size(); i++) image.pixels[i] = std::uint8_t(i * i >> seed % 8);
    switch (seed % 3) {
    case 0:
        return EncodePng(image);
    case 1:
        return EncodeJpeg(image);
    default:
        return EncodeQoi(image);
    }
}

std::uint32_t Swapped(std::uint32_t number) { return __builtin_bswap32(number); }

// Gives each part of a PNG file its check sum again. Otherwise every change would be found by that alone.
void SignPng(std::uint8_t* data, std::size_t size) {
    for (std::size_t at = 8; at + 12 <= size;) { // a part has its length, its name, its content and the sum
        std::uint32_t length = 0;
        std::memcpy(&length, data + at, 4);
        length = Swapped(length);
        if (length > size - at - 12) return;
        const std::uint32_t sum = Swapped(std::uint32_t(crc32(0, data + at + 4, length + 4)));
        std::memcpy(data + at + 8 + length, &sum, 4);
        at += length + 12;
    }
}

}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size, std::size_t maxSize,
                                               unsigned int seed) {
    if (size < kSmallest) {
        const std::string sample = Sample(seed);
        size = std::min(sample.size(), maxSize);
        std::memcpy(data, sample.data(), size);
    }
    size = LLVMFuzzerMutate(data, size, maxSize);
    const bool isPng = size > 8 && data[0] == 0x89;
    if (isPng) SignPng(data, size);
    return size;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    for (const auto& image : {DecodeImage(bytes, kWidest), DecodeQoi(bytes)}) {
        const bool isWhole =
            !image || image->pixels.size() == std::size_t(image->width) * std::size_t(image->height) * 4;
        if (!isWhole) std::abort(); // which the fuzzer tells of
    }
    return 0;
}
