/*
 * Packs an image and its smaller copies, down to a single pixel, into compressed blocks, and turns
 * the result into bytes and back. PackBlocks packs the full image, then halves it again and again
 * and packs each level. The stored levels carry no sizes: DecodeBlocks works them out from the
 * full size with HalfSide and BytesOf, so these must give the same numbers as when the data was
 * packed.
 */
#include "engine/render/BlockImage.h"

#include "engine/render/BlockPacking.h"

#include <array>
#include <cstring>

namespace engine {

namespace {

// Also where a picture ends within a block.
std::size_t BlocksAlong(int side) { return std::size_t(side + kBlockSide - 1) / kBlockSide; }

// Both sides round up to whole blocks, so a level of 1 by 1 pixel still takes one block.
std::size_t BytesOf(int width, int height) {
    return BlocksAlong(width) * BlocksAlong(height) * sizeof(BlockBytes);
}

const std::uint8_t* PixelAt(const ImageData& image, int x, int y) {
    return &image.pixels[(std::size_t(y) * image.width + x) * 4];
}

// ---- packing

std::vector<std::uint8_t> PackLevel(const ImageData& image, BlockFormat format, const std::stop_token& stop) {
    std::vector<std::uint8_t> out;
    out.reserve(BytesOf(image.width, image.height));
    BlockPixels block{}, former{};
    BlockBytes packed{};
    // A stop is noticed before each row of blocks and leaves the level cut short; PackBlocks then
    // throws it away.
    for (int top = 0; top < image.height && !stop.stop_requested(); top += kBlockSide)
        for (int left = 0; left < image.width; left += kBlockSide) {
            for (int p = 0; p < kBlockPixels; p++) { // beyond the picture's end, the last pixels go on
                const int x = std::min(left + p % kBlockSide, image.width - 1);
                const int y = std::min(top + p / kBlockSide, image.height - 1);
                std::copy_n(PixelAt(image, x, y), 4, block[p].begin());
            }
            // The first block is always packed: it may equal the zeroes that former starts with,
            // while packed holds no result yet.
            const bool isRepeated = !out.empty() && block == former; // much of an atlas is empty
            if (!isRepeated) packed = PackBlock(block, format);
            former = block;
            out.insert(out.end(), packed.begin(), packed.end());
        }
    return out;
}

// ---- smaller copies

// A pixel of the larger picture, and how much of a smaller one's pixel it fills, along one axis.
struct Share {
    int pixel;
    float part;
};

// For each pixel of the smaller side, those of the larger one below it: two, or three where that is odd.
std::vector<std::array<Share, 3>> SharesOf(int side, int smaller) {
    std::vector<std::array<Share, 3>> shares(static_cast<std::size_t>(smaller));
    const float step = float(side) / float(smaller);
    for (int i = 0; i < smaller; i++) {
        const float from = float(i) * step, to = from + step;
        for (int n = 0; n < 3; n++) {
            const int pixel = int(from) + n;
            // The overlap of this pixel with the span from..to. For 5 pixels made into 2, the step
            // is 2.5: the first takes pixels 0, 1 and 2 with parts 0.4, 0.4 and 0.2, the second
            // takes 2, 3 and 4 with 0.2, 0.4 and 0.4.
            const float covered = std::min(to, float(pixel + 1)) - std::max(from, float(pixel));
            // The third pixel may lie past the end; its part is then 0, and the clamp keeps its
            // index valid.
            shares[std::size_t(i)][std::size_t(n)] = {std::min(pixel, side - 1),
                                                      std::max(0.f, covered) / step};
        }
    }
    return shares;
}

ImageData HalfOf(const ImageData& image) {
    ImageData half{HalfSide(image.width), HalfSide(image.height), {}};
    half.pixels.reserve(std::size_t(half.width) * half.height * 4);
    const auto columns = SharesOf(image.width, half.width), rows = SharesOf(image.height, half.height);
    for (const auto& row : rows)
        for (const auto& column : columns) {
            std::array<float, 4> sum{};
            for (const auto [y, down] : row)
                for (const auto [x, across] : column) {
                    if (down * across <= 0) continue;
                    const std::uint8_t* pixel = PixelAt(image, x, y);
                    for (int c = 0; c < 4; c++) sum[c] += down * across * float(pixel[c]);
                }
            // The parts add up to 1, so the sum stays within a byte's range, and adding a half
            // rounds it.
            for (float value : sum) half.pixels.push_back(std::uint8_t(value + 0.5f));
        }
    return half;
}

}

BlockImage PackBlocks(const ImageData& image, BlockFormat format, const std::stop_token& stop) {
    BlockImage packed{format, image.width, image.height, {PackLevel(image, format, stop)}};
    ImageData level = image;
    while (level.width > 1 || level.height > 1) {
        // Each level is made from the one before, not from the full image, so a step reads at most
        // three by three pixels for each new one.
        level = HalfOf(level);
        packed.levels.push_back(PackLevel(level, format, stop));
    }
    // After a stop some levels may be incomplete, so the caller gets an empty image instead.
    return stop.stop_requested() ? BlockImage() : packed;
}

// ---- on the disk: "blk1", format, both sizes, then all levels

static constexpr std::string_view kKind = "blk1";
// Four bytes of kKind and three numbers of four bytes each.
static constexpr std::size_t kHead = 16;

std::string EncodeBlocks(const BlockImage& image) {
    std::string out(kKind);
    const std::int32_t head[] = {std::int32_t(image.format), image.width, image.height};
    // The numbers are written as they lie in memory, and DecodeBlocks copies them back the same
    // way.
    out.append(reinterpret_cast<const char*>(head), sizeof head);
    for (const auto& level : image.levels)
        out.append(reinterpret_cast<const char*>(level.data()), level.size());
    return out;
}

std::optional<BlockImage> DecodeBlocks(std::string_view data) {
    constexpr int kLargest = 8192;
    if (data.size() < kHead || !data.starts_with(kKind)) return {};
    std::int32_t head[3];
    std::memcpy(head, data.data() + kKind.size(), sizeof head);
    BlockImage image{BlockFormat(head[0]), head[1], head[2], {}};
    const auto [least, most] = std::minmax(image.width, image.height);
    // Checked before any size is worked out from them, so that BytesOf gets only sides from 1 to
    // 8192.
    if (least < 1 || most > kLargest || head[0] < 0 || head[0] > std::int32_t(BlockFormat::Astc)) return {};
    data.remove_prefix(kHead);
    int width = image.width, height = image.height;
    while (true) {
        const std::size_t bytes = BytesOf(width, height);
        if (data.size() < bytes) return {};
        image.levels.emplace_back(data.begin(), data.begin() + std::ptrdiff_t(bytes));
        data.remove_prefix(bytes);
        // PackBlocks also ends with this level, so the loop expects as many levels as it has made.
        if (width == 1 && height == 1) break;
        width = HalfSide(width);
        height = HalfSide(height);
    }
    // Bytes left over mean that the data doesn't match the sizes in its head, so it is refused
    // like data that is too short.
    if (!data.empty()) return {};
    return image;
}

}
