// Both formats describe a block's colours by a line: they store its two ends, and for each pixel an index,
// which tells how far between them its colour lies. So the packer looks for the line that is nearest to all
// colours, rounds its ends to what the format can store, and chooses the indices. Where two colours meet, no
// single line will do: BPTC can cut such a block into two parts with a line each.
//
// The layout of the bits is that of BPTC and ASTC, as the Khronos Group describes these formats.
#include "engine/render/BlockPacking.h"

#include "engine/math/Vectors.h"

#include <algorithm>

namespace engine {

namespace {

using Ends = std::array<BlockPixel, 2>;

// ---- which pixels belong to a part

using Members = std::uint16_t; // a bit for each pixel, the first is the lowest
constexpr Members kAllPixels = 0xffff;

// The second part of each way to cut a block. These are the first 16 of BPTC's 64, by its numbers; others
// would need other anchors (see WriteBptc).
constexpr Members kCuts[] = {0xcccc, 0x8888, 0xeeee, 0xecc8, 0xc880, 0xfeec, 0xfec8, 0xec80,
                             0xc800, 0xffec, 0xfe80, 0xe800, 0xffe8, 0xff00, 0xfff0, 0xf000};

bool IsMember(Members members, int pixel) { return members >> pixel & 1; }

// ---- what the formats can store

// The indices' places on the line, in 64ths.
constexpr int kWeights2[] = {0, 21, 43, 64}, kWeights3[] = {0, 9, 18, 27, 37, 46, 55, 64},
              kWeights4[] = {0, 4, 9, 13, 17, 21, 26, 30, 34, 38, 43, 47, 51, 55, 60, 64},
              kAstcWeights4[] = {0, 4, 8, 12, 17, 21, 25, 29, 35, 39, 43, 47, 52, 56, 60, 64};

// One of the ways in which a format writes a block.
struct Mode {
    bool isAstc = false;
    int number;                   // of ASTC, what kind of indices it has: 4 by 4 of so many bits
    int parts = 1;                // that the block is cut into
    int colorBits, alphaBits = 0; // of each channel of an end; without alpha, all is opaque
    bool sharesLowBit = false;    // see StoredEnds
    int indexBits;
    const int* weights; // one for each index
};
constexpr Mode kWhole{.number = 6, .colorBits = 7, .alphaBits = 7, .indexBits = 4, .weights = kWeights4};
constexpr Mode kCutOpaque{
    .number = 1, .parts = 2, .colorBits = 6, .sharesLowBit = true, .indexBits = 3, .weights = kWeights3};
constexpr Mode kCutClear{
    .number = 7, .parts = 2, .colorBits = 5, .alphaBits = 5, .indexBits = 2, .weights = kWeights2};
constexpr Mode kAstcOpaque{
    .isAstc = true, .number = 0x242, .colorBits = 8, .indexBits = 4, .weights = kAstcWeights4};
constexpr Mode kAstcClear{
    .isAstc = true, .number = 0x53, .colorBits = 8, .alphaBits = 8, .indexBits = 3, .weights = kWeights3};

// ASTC's ends have one of 192 values, which are written as six bits and a digit of base 3: as many as fit
// into what the indices leave of the block.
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
        const int last = int(all.size()) - 1;
        for (int wanted = 0, i = 0; wanted < 256; wanted++) {
            while (i < last && std::abs(all[i + 1].value - wanted) <= std::abs(all[i].value - wanted)) i++;
            nearest[wanted] = std::uint8_t(i);
        }
    }
    std::array<AstcValue, 192> all;        // by value
    std::array<std::uint8_t, 256> nearest; // for each value from 0 to 255, the place in `all`
};
const AstcValues kAstc;

struct StoredEnds {
    // Of ASTC, places in kAstc. Of BPTC, all bits of each channel but the lowest: that one is the same for
    // the four channels of an end, and in some modes for both ends.
    std::array<std::array<int, 4>, 2> channels{};
    std::array<int, 2> low{};
};

struct PackedPart {
    StoredEnds ends;
    std::array<std::uint8_t, kBlockPixels> indices{};
    float error = 0; // the sum of all squares
};

struct PackedBlock {
    const Mode* mode;
    int cut;                         // which of kCuts
    std::array<PackedPart, 2> parts; // the second one is blank where the block isn't cut
    float Error() const { return parts[0].error + parts[1].error; }
};

std::array<int, 4> ColorOf(const Mode& mode, const StoredEnds& ends, int end) {
    std::array<int, 4> color{};
    for (int c = 0; c < 4; c++) {
        const int stored = ends.channels[end][c], bits = c < 3 ? mode.colorBits : mode.alphaBits;
        if (bits == 0) {
            color[c] = 255;
        } else if (mode.isAstc) {
            color[c] = kAstc.all[stored].value;
        } else { // the highest bits are repeated below, so that the largest value becomes 255
            const int high = (stored << 1 | ends.low[end]) << (7 - bits);
            color[c] = high | high >> (bits + 1);
        }
    }
    return color;
}

// ---- colours as points in four dimensions

float Dot(const BlockPixel& a, const BlockPixel& b) {
    float sum = 0;
    for (int c = 0; c < 4; c++) sum += a[c] * b[c];
    return sum;
}

BlockPixel Difference(const BlockPixel& a, const BlockPixel& b) {
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2], a[3] - b[3]};
}

BlockPixel MeanOf(const BlockPixels& pixels, Members members) {
    BlockPixel mean{};
    int count = 0;
    for (int p = 0; p < kBlockPixels; p++) {
        if (!IsMember(members, p)) continue;
        for (int c = 0; c < 4; c++) mean[c] += pixels[p][c];
        count++;
    }
    for (float& value : mean) value /= float(count); // no part is empty
    return mean;
}

// The direction in which the colours differ most: the first principal component, by power iteration.
BlockPixel MainDirection(const BlockPixels& pixels, Members members, const BlockPixel& mean) {
    std::array<BlockPixel, 4> spread{};
    for (int p = 0; p < kBlockPixels; p++) {
        if (!IsMember(members, p)) continue;
        const BlockPixel off = Difference(pixels[p], mean);
        for (int a = 0; a < 4; a++)
            for (int b = 0; b < 4; b++) spread[a][b] += off[a] * off[b];
    }
    int widest = 0;
    for (int c = 1; c < 4; c++)
        if (spread[c][c] > spread[widest][widest]) widest = c;
    BlockPixel way = spread[widest];
    for (int round = 0; round < 4; round++) {
        BlockPixel next{};
        float largest = 1e-6f;
        for (int c = 0; c < 4; c++) {
            next[c] = Dot(spread[c], way);
            largest = std::max(largest, std::abs(next[c]));
        }
        for (int c = 0; c < 4; c++) way[c] = next[c] / largest;
    }
    return way;
}

// The line through the colours along which they differ most, from the first to the last of them.
Ends FindLine(const BlockPixels& pixels, Members members) {
    const BlockPixel mean = MeanOf(pixels, members), way = MainDirection(pixels, members, mean);
    const float length = Dot(way, way);
    float least = 0, most = 0; // of the way, from the mean
    for (int p = 0; length > 0 && p < kBlockPixels; p++) {
        if (!IsMember(members, p)) continue;
        const float along = Dot(Difference(pixels[p], mean), way);
        least = std::min(least, along / length);
        most = std::max(most, along / length);
    }
    Ends ends;
    for (int c = 0; c < 4; c++) {
        ends[0][c] = std::clamp(mean[c] + way[c] * least, 0.f, 255.f);
        ends[1][c] = std::clamp(mean[c] + way[c] * most, 0.f, 255.f);
    }
    return ends;
}

// How far the colours are from their line: the sum of all squares.
float DistanceFromLine(const BlockPixels& pixels, Members members) {
    const Ends ends = FindLine(pixels, members);
    const BlockPixel way = Difference(ends[1], ends[0]);
    const float length = Dot(way, way);
    float sum = 0;
    for (int p = 0; p < kBlockPixels; p++) {
        if (!IsMember(members, p)) continue;
        const BlockPixel off = Difference(pixels[p], ends[0]);
        const float along = Dot(off, way);
        sum += Dot(off, off) - (length > 0 ? along * along / length : 0);
    }
    return sum;
}

// ---- from a line to what is stored

void StoreEnd(const Mode& mode, const BlockPixel& wanted, int low, std::array<int, 4>& channels) {
    for (int c = 0; c < 4; c++) {
        const int bits = c < 3 ? mode.colorBits : mode.alphaBits;
        if (bits == 0) continue;
        if (mode.isAstc) {
            channels[c] = kAstc.nearest[int(wanted[c] + 0.5f)]; // lines end within 0 and 255
            continue;
        }
        const float steps = float((1 << (bits + 1)) - 1);
        const int full = int(wanted[c] * steps / 255 + 0.5f);
        channels[c] = std::clamp((full - low + 1) >> 1, 0, (1 << bits) - 1);
    }
}

void ChooseIndices(const Mode& mode, const BlockPixels& pixels, Members members, PackedPart& part) {
    const auto from = ColorOf(mode, part.ends, 0), to = ColorOf(mode, part.ends, 1);
    const int count = 1 << mode.indexBits;
    std::array<BlockPixel, 16> palette;
    BlockPixel start, way;
    for (int c = 0; c < 4; c++) {
        start[c] = float(from[c]);
        way[c] = float(to[c] - from[c]);
        for (int i = 0; i < count; i++)
            palette[i][c] = float((from[c] * (64 - mode.weights[i]) + to[c] * mode.weights[i] + 32) >> 6);
    }
    const float length = Dot(way, way);
    part.error = 0;
    for (int p = 0; p < kBlockPixels; p++) {
        if (!IsMember(members, p)) continue;
        const float along = Dot(Difference(pixels[p], start), way);
        const int near =
            length > 0 ? std::clamp(int(along / length * float(count - 1) + 0.5f), 0, count - 1) : 0;
        float least = 1e30f;
        for (int i = std::max(0, near - 1); i <= std::min(count - 1, near + 1); i++) {
            const BlockPixel off = Difference(pixels[p], palette[i]);
            const float error = Dot(off, off);
            if (error >= least) continue;
            least = error;
            part.indices[p] = std::uint8_t(i);
        }
        part.error += least;
    }
}

PackedPart StoreLine(const Mode& mode, const BlockPixels& pixels, Members members, const Ends& ends) {
    PackedPart best;
    best.error = 1e30f;
    const int ways = mode.isAstc ? 1 : 4; // to choose the low bits of both ends
    for (int lows = 0; lows < ways; lows++) {
        PackedPart part;
        part.ends.low = {lows & 1, lows >> 1};
        if (mode.sharesLowBit && part.ends.low[0] != part.ends.low[1]) continue;
        for (int e = 0; e < 2; e++) StoreEnd(mode, ends[e], part.ends.low[e], part.ends.channels[e]);
        ChooseIndices(mode, pixels, members, part);
        if (part.error < best.error) best = part;
    }
    return best;
}

// The ends that suit the chosen indices best, by least squares; the same ones where they don't decide it.
Ends Improve(const Mode& mode, const BlockPixels& pixels, Members members, const PackedPart& part,
             const Ends& ends) {
    float aa = 0, ab = 0, bb = 0;
    BlockPixel a{}, b{};
    for (int p = 0; p < kBlockPixels; p++) {
        if (!IsMember(members, p)) continue;
        const float to = float(mode.weights[part.indices[p]]) / 64, from = 1 - to;
        aa += from * from;
        ab += from * to;
        bb += to * to;
        for (int c = 0; c < 4; c++) {
            a[c] += from * pixels[p][c];
            b[c] += to * pixels[p][c];
        }
    }
    const float determinant = aa * bb - ab * ab;
    if (std::abs(determinant) < 1e-4f) return ends;
    Ends better;
    for (int c = 0; c < 4; c++) {
        better[0][c] = std::clamp((a[c] * bb - b[c] * ab) / determinant, 0.f, 255.f);
        better[1][c] = std::clamp((b[c] * aa - a[c] * ab) / determinant, 0.f, 255.f);
    }
    return better;
}

PackedPart PackPart(const Mode& mode, const BlockPixels& pixels, Members members) {
    Ends ends = FindLine(pixels, members);
    PackedPart best = StoreLine(mode, pixels, members, ends);
    for (int round = 0; round < 2 && best.error > 0; round++) {
        ends = Improve(mode, pixels, members, best, ends);
        const PackedPart part = StoreLine(mode, pixels, members, ends);
        if (part.error >= best.error) break;
        best = part;
    }
    return best;
}

// The same colours, with the line's ends the other way round.
void Turn(const Mode& mode, PackedPart& part) {
    std::swap(part.ends.channels[0], part.ends.channels[1]);
    std::swap(part.ends.low[0], part.ends.low[1]);
    for (auto& index : part.indices) index = std::uint8_t((1 << mode.indexBits) - 1 - index);
}

// ---- BPTC

class Bits {
public:
    void Add(int value, int count) { // the lowest bit first
        for (int i = 0; i < count; i++, at++)
            bytes[std::size_t(at / 8)] |= std::uint8_t((value >> i & 1) << at % 8);
    }
    BlockBytes bytes{};

private:
    int at = 0;
};

BlockBytes WriteBptc(PackedBlock block) {
    const Mode& mode = *block.mode;
    const Members second = mode.parts == 2 ? kCuts[block.cut] : 0;
    // The highest index bit of these pixels is left out, one for each part. So it must be 0.
    const int anchors[] = {0, 15};
    const int halfWay = (1 << mode.indexBits) / 2;
    for (int s = 0; s < mode.parts; s++)
        if (block.parts[s].indices[anchors[s]] >= halfWay) Turn(mode, block.parts[s]);

    Bits bits;
    bits.Add(1 << mode.number, mode.number + 1);
    if (mode.parts == 2) bits.Add(block.cut, 6);
    for (int c = 0; c < 4; c++)
        for (int s = 0; s < mode.parts; s++)
            for (const auto& channels : block.parts[s].ends.channels)
                bits.Add(channels[c], c < 3 ? mode.colorBits : mode.alphaBits);
    for (int s = 0; s < mode.parts; s++) {
        bits.Add(block.parts[s].ends.low[0], 1);
        if (!mode.sharesLowBit) bits.Add(block.parts[s].ends.low[1], 1);
    }
    for (int p = 0; p < kBlockPixels; p++) {
        const int s = IsMember(second, p) ? 1 : 0;
        const int omitted = p == anchors[s] ? 1 : 0;
        bits.Add(block.parts[s].indices[p], mode.indexBits - omitted);
    }
    return bits.bytes;
}

BlockBytes PackBptc(const BlockPixels& pixels, bool isOpaque) {
    constexpr float kGood = 24; // of all squares: below that nobody sees more
    constexpr int kTried = 3;   // ways to cut the block
    PackedBlock best{&kWhole, 0, {PackPart(kWhole, pixels, kAllPixels)}};
    if (best.Error() <= kGood) return WriteBptc(best);

    struct Cut {
        float distance; // of the colours from the lines of both parts
        int number;     // in kCuts
        auto operator<=>(const Cut&) const = default;
    };
    std::array<Cut, std::size(kCuts)> cuts; // the most promising first
    for (int i = 0; i < int(cuts.size()); i++) {
        const Members second = kCuts[i], first = Members(~second);
        cuts[i] = {DistanceFromLine(pixels, first) + DistanceFromLine(pixels, second), i};
    }
    std::partial_sort(cuts.begin(), cuts.begin() + kTried, cuts.end());
    const Mode& mode = isOpaque ? kCutOpaque : kCutClear;
    for (int i = 0; i < kTried; i++) {
        const int number = cuts[i].number;
        const Members second = kCuts[number], first = Members(~second);
        const PackedBlock cut{&mode, number, {PackPart(mode, pixels, first), PackPart(mode, pixels, second)}};
        if (cut.Error() < best.Error()) best = cut;
    }
    return WriteBptc(best);
}

// ---- ASTC

using Digits = std::array<int, 5>; // of base 3

// What eight bits mean: see "Integer Sequence Encoding" in the format's description.
Digits UnpackDigits(int packed) {
    const auto bits = [packed](int from, int count) { return packed >> from & ((1 << count) - 1); };
    Digits digits;
    int rest = bits(0, 5); // of which the first three follow
    if (bits(2, 3) == 7) {
        rest = bits(5, 3) << 2 | bits(0, 2);
        digits[3] = digits[4] = 2;
    } else {
        const bool isLast = bits(5, 2) == 3;
        digits[4] = isLast ? 2 : bits(7, 1);
        digits[3] = isLast ? bits(7, 1) : bits(5, 2);
    }
    const auto firstOf = [](int two) { return (two & 2) | (two & 1 & ~(two >> 1)); };
    if ((rest & 3) == 3) {
        digits[2] = 2;
        digits[1] = rest >> 4;
        digits[0] = firstOf(rest >> 2 & 3);
    } else if ((rest >> 2 & 3) == 3) {
        digits[2] = digits[1] = 2;
        digits[0] = rest & 3;
    } else {
        digits[2] = rest >> 4;
        digits[1] = rest >> 2 & 3;
        digits[0] = firstOf(rest & 3);
    }
    return digits;
}

int NumberOf(const Digits& digits) {
    int number = 0;
    for (int i = 4; i >= 0; i--) number = number * 3 + digits[i];
    return number;
}

int PackDigits(const Digits& digits) {
    static const auto table = [] {
        std::array<std::uint8_t, 243> all{};
        for (int packed = 255; packed >= 0; packed--) // where several mean the same, the lowest stays
            all[std::size_t(NumberOf(UnpackDigits(packed)))] = std::uint8_t(packed);
        return all;
    }();
    return table[std::size_t(NumberOf(digits))];
}

BlockBytes WriteAstc(const Mode& mode, PackedPart part) {
    constexpr int kOpaqueEnds = 8, kClearEnds = 12;
    const auto sum = [&](int end) {
        const auto color = ColorOf(mode, part.ends, end);
        return color[0] + color[1] + color[2];
    };
    if (sum(1) < sum(0)) Turn(mode, part); // the other order means something else
    Bits bits;
    bits.Add(mode.number, 11);
    bits.Add(0, 2);
    bits.Add(mode.alphaBits ? kClearEnds : kOpaqueEnds, 4);

    // The ends, channel by channel. Five values have their digits packed together, between their bits.
    constexpr int kTogether = 5, kDigitBits[] = {2, 2, 1, 2, 1};
    const int count = mode.alphaBits ? 8 : 6;
    const auto value = [&](int i) { return kAstc.all[part.ends.channels[i % 2][i / 2]]; };
    for (int first = 0; first < count; first += kTogether) {
        const int together = std::min(kTogether, count - first);
        Digits digits{};
        for (int i = 0; i < together; i++) digits[i] = value(first + i).digit;
        int packed = PackDigits(digits);
        for (int i = 0; i < together; i++) {
            bits.Add(value(first + i).bits, 6);
            bits.Add(packed, kDigitBits[i]);
            packed >>= kDigitBits[i];
        }
    }
    int top = 127; // indices come from the end, turned round
    for (int p = 0; p < kBlockPixels; p++)
        for (int bit = 0; bit < mode.indexBits; bit++, top--)
            bits.bytes[std::size_t(top / 8)] |= std::uint8_t((part.indices[p] >> bit & 1) << top % 8);
    return bits.bytes;
}

}

BlockBytes PackBlock(const BlockPixels& pixels, BlockFormat format) {
    const bool isOpaque =
        std::ranges::all_of(pixels, [](const BlockPixel& pixel) { return pixel[3] == 255; });
    if (format == BlockFormat::Bptc) return PackBptc(pixels, isOpaque);
    const Mode& mode = isOpaque ? kAstcOpaque : kAstcClear;
    return WriteAstc(mode, PackPart(mode, pixels, kAllPixels));
}

}
