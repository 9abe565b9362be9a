#include "engine/render/BlockImage.h"

#include "engine/math/Vectors.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace engine {

namespace {

constexpr int kSide = 4, kPixels = kSide * kSide;

using Pixel = std::array<float, 4>;
using Block = std::array<Pixel, kPixels>;

// Where two colours meet, a block is cut into two parts. A bit for each pixel, the first is the lowest.
constexpr std::uint16_t kCuts[] = {0xcccc, 0x8888, 0xeeee, 0xecc8, 0xc880, 0xfeec, 0xfec8, 0xec80,
                                   0xc800, 0xffec, 0xfe80, 0xe800, 0xffe8, 0xff00, 0xfff0, 0xf000};

// ASTC's ends have one of 192 values, written as six bits and a digit of base 3.
struct AstcValue {
    int value, bits, digit;
};
struct AstcValues {
    AstcValues() {
        for (int digit = 0; digit < 3; digit++)
            for (int bits = 0; bits < 64; bits++) {
                const int flip = bits & 1 ? 0x1ff : 0, high = bits >> 1;
                const int value = (digit * 5 + (high << 4 | high >> 4)) ^ flip;
                all[std::size_t(digit * 64 + bits)] = {(flip & 0x80) | value >> 2, bits, digit};
            }
        std::ranges::sort(all, {}, &AstcValue::value);
        for (int wanted = 0, i = 0; wanted < 256; wanted++) {
            while (i < 191 && std::abs(all[i + 1].value - wanted) <= std::abs(all[i].value - wanted)) i++;
            nearest[wanted] = std::uint8_t(i);
        }
    }
    std::array<AstcValue, 192> all; // by value
    std::array<std::uint8_t, 256> nearest;
};
const AstcValues kAstc;

// How far between its two ends a colour lies, in 64ths.
constexpr int kWeights2[] = {0, 21, 43, 64}, kWeights3[] = {0, 9, 18, 27, 37, 46, 55, 64},
              kWeights4[] = {0, 4, 9, 13, 17, 21, 26, 30, 34, 38, 43, 47, 51, 55, 60, 64},
              kAstcWeights4[] = {0, 4, 8, 12, 17, 21, 25, 29, 35, 39, 43, 47, 52, 56, 60, 64};

// One of the ways in which a block may be written.
struct Mode {
    int number, subsets, colorBits, alphaBits;
    bool sharesLowBit; // between both ends
    int indexBits;
    const int* weights;
    bool isAstc = false;
};
constexpr Mode kWhole{6, 1, 7, 7, false, 4, kWeights4}, kCutOpaque{1, 2, 6, 0, true, 3, kWeights3},
    kCutClear{7, 2, 5, 5, false, 2, kWeights2};

constexpr Mode kAstcOpaque{0x242, 1, 8, 0, true, 4, kAstcWeights4, true},
    kAstcClear{0x53, 1, 8, 8, true, 3, kWeights3, true};

struct Ends {
    std::array<std::array<int, 4>, 2> color{}; // without the low bit that follows
    std::array<int, 2> low{};
};

struct Part { // of a block's pixels, all that share a pair of ends
    Ends ends;
    std::array<std::uint8_t, kPixels> indices{};
    float error = 0;
};

struct Packed {
    const Mode* mode = nullptr;
    int cut = 0;
    std::array<Part, 2> parts;
    float error = 1e30f;
};

int Widen(int value, int bits) {
    value <<= 8 - bits;
    return value | value >> bits;
}

std::array<int, 4> ColorOf(const Mode& mode, const std::array<int, 4>& color, int low) {
    std::array<int, 4> out{};
    for (int c = 0; c < 4; c++) {
        const int bits = c < 3 ? mode.colorBits : mode.alphaBits;
        out[c] = !bits ? 255 : mode.isAstc ? kAstc.all[color[c]].value : Widen(color[c] << 1 | low, bits + 1);
    }
    return out;
}

// The best low bit for this colour, and the rest of it.
void Quantize(const Mode& mode, const Pixel& wanted, int low, std::array<int, 4>& color) {
    for (int c = 0; c < 4; c++) {
        const int bits = c < 3 ? mode.colorBits : mode.alphaBits;
        if (!bits) continue;
        if (mode.isAstc) {
            color[c] = kAstc.nearest[int(wanted[c] + 0.5f)];
            continue;
        }
        const float steps = float((1 << (bits + 1)) - 1);
        const int full = int(wanted[c] * steps / 255 + 0.5f);
        color[c] = std::clamp((full - low + 1) >> 1, 0, (1 << bits) - 1);
    }
}

void ChooseIndices(const Mode& mode, const Block& block, std::uint16_t members, Part& part) {
    const auto from = ColorOf(mode, part.ends.color[0], part.ends.low[0]),
               to = ColorOf(mode, part.ends.color[1], part.ends.low[1]);
    const int count = 1 << mode.indexBits;
    float way[4], length = 0;
    for (int c = 0; c < 4; c++) {
        way[c] = float(to[c] - from[c]);
        length += way[c] * way[c];
    }
    std::array<Pixel, 16> palette;
    for (int i = 0; i < count; i++)
        for (int c = 0; c < 4; c++)
            palette[i][c] = float((from[c] * (64 - mode.weights[i]) + to[c] * mode.weights[i] + 32) >> 6);
    part.error = 0;
    for (int p = 0; p < kPixels; p++) {
        if (!(members >> p & 1)) continue;
        float along = 0;
        for (int c = 0; c < 4; c++) along += (block[p][c] - float(from[c])) * way[c];
        const int near =
            length > 0 ? std::clamp(int(along / length * float(count - 1) + 0.5f), 0, count - 1) : 0;
        float best = 1e30f;
        for (int i = std::max(0, near - 1); i <= std::min(count - 1, near + 1); i++) {
            float error = 0;
            for (int c = 0; c < 4; c++) {
                const float off = block[p][c] - palette[i][c];
                error += off * off;
            }
            if (error < best) {
                best = error;
                part.indices[p] = std::uint8_t(i);
            }
        }
        part.error += best;
    }
}

// Tries the low bits, which all four channels share.
Part FitEnds(const Mode& mode, const Block& block, std::uint16_t members, const std::array<Pixel, 2>& ends) {
    Part best;
    best.error = 1e30f;
    for (int lows = 0; lows < (mode.isAstc ? 1 : 4); lows++) {
        Part part;
        part.ends.low = {lows & 1, lows >> 1};
        if (mode.sharesLowBit && part.ends.low[0] != part.ends.low[1]) continue;
        for (int e = 0; e < 2; e++) Quantize(mode, ends[e], part.ends.low[e], part.ends.color[e]);
        ChooseIndices(mode, block, members, part);
        if (part.error < best.error) best = part;
    }
    return best;
}

// The line through the colours along which they differ most.
std::array<Pixel, 2> FindLine(const Block& block, std::uint16_t members) {
    Pixel middle{}, way{};
    int count = 0;
    for (int p = 0; p < kPixels; p++)
        if (members >> p & 1) {
            for (int c = 0; c < 4; c++) middle[c] += block[p][c];
            count++;
        }
    for (float& value : middle) value /= float(count);
    float spread[4][4] = {};
    for (int p = 0; p < kPixels; p++)
        if (members >> p & 1)
            for (int a = 0; a < 4; a++)
                for (int b = 0; b < 4; b++)
                    spread[a][b] += (block[p][a] - middle[a]) * (block[p][b] - middle[b]);
    int widest = 0;
    for (int c = 1; c < 4; c++)
        if (spread[c][c] > spread[widest][widest]) widest = c;
    for (int c = 0; c < 4; c++) way[c] = spread[widest][c];
    for (int round = 0; round < 4; round++) {
        Pixel next{};
        float largest = 1e-6f;
        for (int a = 0; a < 4; a++) {
            for (int b = 0; b < 4; b++) next[a] += spread[a][b] * way[b];
            largest = std::max(largest, std::abs(next[a]));
        }
        for (int c = 0; c < 4; c++) way[c] = next[c] / largest;
    }
    float length = 0;
    for (float value : way) length += value * value;
    float least = 0, most = 0;
    if (length > 0)
        for (int p = 0; p < kPixels; p++)
            if (members >> p & 1) {
                float along = 0;
                for (int c = 0; c < 4; c++) along += (block[p][c] - middle[c]) * way[c];
                least = std::min(least, along / length);
                most = std::max(most, along / length);
            }
    std::array<Pixel, 2> ends;
    for (int c = 0; c < 4; c++) {
        ends[0][c] = std::clamp(middle[c] + way[c] * least, 0.f, 255.f);
        ends[1][c] = std::clamp(middle[c] + way[c] * most, 0.f, 255.f);
    }
    return ends;
}

// The ends that suit the chosen indices best.
std::array<Pixel, 2> Improve(const Mode& mode, const Block& block, std::uint16_t members, const Part& part,
                             const std::array<Pixel, 2>& ends) {
    float aa = 0, ab = 0, bb = 0;
    Pixel a{}, b{};
    for (int p = 0; p < kPixels; p++) {
        if (!(members >> p & 1)) continue;
        const float to = float(mode.weights[part.indices[p]]) / 64, from = 1 - to;
        aa += from * from;
        ab += from * to;
        bb += to * to;
        for (int c = 0; c < 4; c++) {
            a[c] += from * block[p][c];
            b[c] += to * block[p][c];
        }
    }
    const float whole = aa * bb - ab * ab;
    if (std::abs(whole) < 1e-4f) return ends;
    std::array<Pixel, 2> out;
    for (int c = 0; c < 4; c++) {
        out[0][c] = std::clamp((a[c] * bb - b[c] * ab) / whole, 0.f, 255.f);
        out[1][c] = std::clamp((b[c] * aa - a[c] * ab) / whole, 0.f, 255.f);
    }
    return out;
}

Part FitPart(const Mode& mode, const Block& block, std::uint16_t members) {
    std::array<Pixel, 2> ends = FindLine(block, members);
    Part best = FitEnds(mode, block, members, ends);
    for (int round = 0; round < 2 && best.error > 0; round++) {
        ends = Improve(mode, block, members, best, ends);
        const Part part = FitEnds(mode, block, members, ends);
        if (part.error >= best.error) break;
        best = part;
    }
    return best;
}

// How far the colours are from one line, without writing anything.
float Unevenness(const Block& block, std::uint16_t members) {
    const std::array<Pixel, 2> ends = FindLine(block, members);
    float length = 0, error = 0;
    for (int c = 0; c < 4; c++) length += (ends[1][c] - ends[0][c]) * (ends[1][c] - ends[0][c]);
    for (int p = 0; p < kPixels; p++) {
        if (!(members >> p & 1)) continue;
        float along = 0, away = 0;
        for (int c = 0; c < 4; c++) {
            const float off = block[p][c] - ends[0][c];
            along += off * (ends[1][c] - ends[0][c]);
            away += off * off;
        }
        error += away - (length > 0 ? along * along / length : 0);
    }
    return error;
}

class Bits {
public:
    void Add(int value, int count) {
        for (int i = 0; i < count; i++, at++)
            bytes[std::size_t(at / 8)] |= std::uint8_t((value >> i & 1) << at % 8);
    }
    std::array<std::uint8_t, 16> bytes{};

private:
    int at = 0;
};

void Turn(const Mode& mode, Part& part) {
    std::swap(part.ends.color[0], part.ends.color[1]);
    std::swap(part.ends.low[0], part.ends.low[1]);
    for (auto& index : part.indices) index = std::uint8_t((1 << mode.indexBits) - 1 - index);
}

std::array<std::uint8_t, 16> Write(Packed block) {
    const Mode& mode = *block.mode;
    const std::uint16_t second = mode.subsets == 2 ? kCuts[block.cut] : 0;
    const int anchors[] = {0, 15}; // their highest index bit is left out, so it must be 0
    for (int s = 0; s < mode.subsets; s++) {
        Part& part = block.parts[s];
        const int highest = (1 << mode.indexBits) - 1;
        if (part.indices[anchors[s]] <= highest / 2) continue;
        Turn(mode, part);
    }
    Bits bits;
    bits.Add(1 << mode.number, mode.number + 1);
    if (mode.subsets == 2) bits.Add(block.cut, 6);
    for (int c = 0; c < 4; c++)
        for (int s = 0; s < mode.subsets; s++)
            for (const auto& end : block.parts[s].ends.color)
                bits.Add(end[c], c < 3 ? mode.colorBits : mode.alphaBits);
    for (int s = 0; s < mode.subsets; s++) {
        bits.Add(block.parts[s].ends.low[0], 1);
        if (!mode.sharesLowBit) bits.Add(block.parts[s].ends.low[1], 1);
    }
    for (int p = 0; p < kPixels; p++) {
        const int s = second >> p & 1;
        bits.Add(block.parts[s].indices[p], mode.indexBits - (p == anchors[s]));
    }
    return bits.bytes;
}

// Five digits of base 3 in eight bits.
int PackDigits(const std::array<int, 5>& digits) {
    static const auto table = [] {
        std::array<std::uint8_t, 243> all{};
        for (int packed = 255; packed >= 0; packed--) {
            const auto bits = [&](int from, int count) { return packed >> from & ((1 << count) - 1); };
            int digit[5], rest = bits(0, 5);
            if (bits(2, 3) == 7) {
                rest = bits(5, 3) << 2 | bits(0, 2);
                digit[4] = digit[3] = 2;
            } else {
                const bool isLast = bits(5, 2) == 3;
                digit[4] = isLast ? 2 : bits(7, 1);
                digit[3] = isLast ? bits(7, 1) : bits(5, 2);
            }
            const auto pair = [](int two) { return (two & 2) | (two & 1 & ~(two >> 1)); };
            if ((rest & 3) == 3) {
                digit[2] = 2;
                digit[1] = rest >> 4;
                digit[0] = pair(rest >> 2 & 3);
            } else if ((rest >> 2 & 3) == 3) {
                digit[2] = digit[1] = 2;
                digit[0] = rest & 3;
            } else {
                digit[2] = rest >> 4;
                digit[1] = rest >> 2 & 3;
                digit[0] = pair(rest & 3);
            }
            int place = 0;
            for (int i = 4; i >= 0; i--) place = place * 3 + digit[i];
            all[std::size_t(place)] = std::uint8_t(packed);
        }
        return all;
    }();
    int place = 0;
    for (int i = 4; i >= 0; i--) place = place * 3 + digits[i];
    return table[std::size_t(place)];
}

std::array<std::uint8_t, 16> WriteAstc(const Mode& mode, Part part) {
    constexpr int kOpaqueEnds = 8, kClearEnds = 12, kTogether = 5, kDigitBits[] = {2, 2, 1, 2, 1};
    const auto sum = [&](int end) {
        const auto color = ColorOf(mode, part.ends.color[end], 0);
        return color[0] + color[1] + color[2];
    };
    if (sum(1) < sum(0)) Turn(mode, part); // the other order means something else
    Bits bits;
    bits.Add(mode.number, 11);
    bits.Add(0, 2);
    bits.Add(mode.alphaBits ? kClearEnds : kOpaqueEnds, 4);
    const int count = mode.alphaBits ? 8 : 6;
    const auto value = [&](int i) { return kAstc.all[part.ends.color[i % 2][i / 2]]; };
    for (int first = 0; first < count; first += kTogether) {
        std::array<int, kTogether> digits{};
        for (int i = 0; i < kTogether && first + i < count; i++) digits[i] = value(first + i).digit;
        int packed = PackDigits(digits);
        for (int i = 0; i < kTogether && first + i < count; i++) {
            bits.Add(value(first + i).bits, 6);
            bits.Add(packed, kDigitBits[i]);
            packed >>= kDigitBits[i];
        }
    }
    int top = 127; // indices come from the end, turned round
    for (int p = 0; p < kPixels; p++)
        for (int bit = 0; bit < mode.indexBits; bit++, top--)
            bits.bytes[std::size_t(top / 8)] |= std::uint8_t((part.indices[p] >> bit & 1) << top % 8);
    return bits.bytes;
}

std::array<std::uint8_t, 16> PackBlock(const Block& block, BlockFormat format) {
    constexpr std::uint16_t kAll = 0xffff;
    const bool isOpaque = std::ranges::all_of(block, [](const Pixel& pixel) { return pixel[3] == 255; });
    if (format == BlockFormat::Astc) {
        const Mode& mode = isOpaque ? kAstcOpaque : kAstcClear;
        return WriteAstc(mode, FitPart(mode, block, kAll));
    }
    constexpr float kGood = 24; // of all squares: below that nobody sees more
    constexpr int kTried = 3;
    Packed best;
    best.mode = &kWhole;
    best.parts[0] = FitPart(kWhole, block, kAll);
    best.error = best.parts[0].error;
    if (best.error <= kGood) return Write(best);

    std::array<std::pair<float, int>, std::size(kCuts)> cuts;
    for (int i = 0; i < int(cuts.size()); i++) {
        const std::uint16_t second = kCuts[i];
        cuts[i] = {Unevenness(block, std::uint16_t(~second)) + Unevenness(block, second), i};
    }
    std::partial_sort(cuts.begin(), cuts.begin() + kTried, cuts.end());
    const Mode& mode = isOpaque ? kCutOpaque : kCutClear;
    for (int i = 0; i < kTried; i++) {
        Packed cut{&mode, cuts[i].second, {}, 0};
        const std::uint16_t second = kCuts[cut.cut];
        cut.parts = {FitPart(mode, block, std::uint16_t(~second)), FitPart(mode, block, second)};
        cut.error = cut.parts[0].error + cut.parts[1].error;
        if (cut.error < best.error) best = cut;
    }
    return Write(best);
}

std::vector<std::uint8_t> PackLevel(const ImageData& image, BlockFormat format, const std::stop_token& stop) {
    std::vector<std::uint8_t> out;
    out.reserve(std::size_t((image.width + 3) / 4) * std::size_t((image.height + 3) / 4) * 16);
    Block block;
    std::array<std::uint8_t, 16> packed;
    std::uint32_t former[kPixels] = {}, now[kPixels];
    for (int top = 0; top < image.height && !stop.stop_requested(); top += kSide)
        for (int left = 0; left < image.width; left += kSide) {
            for (int p = 0; p < kPixels; p++) {
                const int x = std::min(left + p % kSide, image.width - 1),
                          y = std::min(top + p / kSide, image.height - 1);
                const std::uint8_t* pixel = &image.pixels[(std::size_t(y) * image.width + x) * 4];
                std::memcpy(&now[p], pixel, 4);
                for (int c = 0; c < 4; c++) block[p][c] = pixel[c];
            }
            if (out.empty() || !std::ranges::equal(now, former)) // much of an atlas is empty
                packed = PackBlock(block, format);
            std::ranges::copy(now, former);
            out.insert(out.end(), packed.begin(), packed.end());
        }
    return out;
}

// Which pixels of a side lie below each of half as many, and by how much: three where it is odd.
std::vector<std::array<std::pair<int, float>, 3>> Below(int side, int half) {
    std::vector<std::array<std::pair<int, float>, 3>> below(static_cast<std::size_t>(half));
    const float step = float(side) / float(half);
    for (int i = 0; i < half; i++) {
        const float from = float(i) * step, to = from + step;
        for (int tap = 0; tap < 3; tap++) {
            const int pixel = std::min(int(from) + tap, side - 1);
            const float share =
                std::min(to, float(int(from) + tap + 1)) - std::max(from, float(int(from) + tap));
            below[std::size_t(i)][std::size_t(tap)] = {pixel, std::max(0.f, share) / step};
        }
    }
    return below;
}

ImageData Half(const ImageData& image) {
    ImageData half{std::max(1, image.width / 2), std::max(1, image.height / 2), {}};
    half.pixels.reserve(std::size_t(half.width) * half.height * 4);
    const auto columns = Below(image.width, half.width), rows = Below(image.height, half.height);
    for (const auto& row : rows)
        for (const auto& column : columns) {
            Pixel sum{};
            for (auto [y, down] : row)
                for (auto [x, across] : column) {
                    if (down * across <= 0) continue;
                    const std::uint8_t* pixel = &image.pixels[(std::size_t(y) * image.width + x) * 4];
                    for (int c = 0; c < 4; c++) sum[c] += down * across * float(pixel[c]);
                }
            for (float value : sum) half.pixels.push_back(std::uint8_t(value + 0.5f));
        }
    return half;
}

}

BlockImage PackBlocks(const ImageData& image, BlockFormat format, const std::stop_token& stop) {
    BlockImage packed{format, image.width, image.height, {PackLevel(image, format, stop)}};
    for (ImageData level = image; level.width > 1 || level.height > 1;) {
        level = Half(level);
        packed.levels.push_back(PackLevel(level, format, stop));
    }
    return stop.stop_requested() ? BlockImage() : packed;
}

// ---- on the disk: "blk1", format, both sizes, then all levels

static constexpr std::string_view kKind = "blk1";
static constexpr std::size_t kHead = 16;

static std::size_t BytesOf(int width, int height) {
    return std::size_t((width + 3) / 4) * std::size_t((height + 3) / 4) * 16;
}

std::string EncodeBlocks(const BlockImage& image) {
    std::string out(kKind);
    const std::int32_t head[] = {std::int32_t(image.format), image.width, image.height};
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
    if (least < 1 || most > kLargest || head[0] < 0 || head[0] > std::int32_t(BlockFormat::Astc)) return {};
    data.remove_prefix(kHead);
    for (int width = image.width, height = image.height;;
         width = std::max(1, width / 2), height = std::max(1, height / 2)) {
        const std::size_t bytes = BytesOf(width, height);
        if (data.size() < bytes) return {};
        image.levels.emplace_back(data.begin(), data.begin() + std::ptrdiff_t(bytes));
        data.remove_prefix(bytes);
        if (width == 1 && height == 1) break;
    }
    return data.empty() ? std::optional(std::move(image)) : std::nullopt;
}

}
