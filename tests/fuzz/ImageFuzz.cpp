// Pictures come from strangers: whatever they hold must be refused or read, soon and within bounds.
#include "engine/assets/ImageFile.h"

#include <algorithm>
#include <cstring>
#include <zlib.h>

using namespace engine;

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

namespace {
constexpr int kWidest = 512;

std::string Sample(unsigned seed) {
    ImageData image{24, 16, std::vector<std::uint8_t>(24 * 16 * 4)};
    for (std::size_t i = 0; i < image.pixels.size(); i++) image.pixels[i] = std::uint8_t(i * i >> seed % 8);
    return seed % 3 == 0 ? EncodePng(image) : seed % 3 == 1 ? EncodeJpeg(image) : EncodeQoi(image);
}

std::uint32_t Swapped(std::uint32_t number) { return __builtin_bswap32(number); }

// Or else each change would be found by its check sum.
void SignPng(std::uint8_t* data, std::size_t size) {
    for (std::size_t at = 8; at + 12 <= size;) {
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
    if (size < 22) {
        const std::string sample = Sample(seed);
        size = std::min(sample.size(), maxSize);
        std::memcpy(data, sample.data(), size);
    }
    size = LLVMFuzzerMutate(data, size, maxSize);
    if (size > 8 && data[0] == 0x89) SignPng(data, size);
    return size;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    for (const auto& image : {DecodeImage(bytes, kWidest), DecodeQoi(bytes)})
        if (image && image->pixels.size() != std::size_t(image->width) * image->height * 4) std::abort();
    return 0;
}
