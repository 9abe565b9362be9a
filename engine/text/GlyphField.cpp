#include "engine/text/GlyphField.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <limits>

namespace engine {
namespace {

constexpr float kFar = 1e10f;
constexpr float kInfinity = std::numeric_limits<float>::infinity();

// Squared distance to the nearest of the parabolas that stand on each pixel of a line (Felzenszwalb and
// Huttenlocher), in place.
class LineTransform {
public:
    explicit LineTransform(int longest) : values(longest), starts(longest + 1), owners(longest) {}

    void Run(float* line, int count, int stride) {
        for (int i = 0; i < count; i++) values[i] = line[i * stride];
        int last = 0;
        owners[0] = 0;
        starts[0] = -kInfinity;
        starts[1] = kInfinity;
        for (int i = 1; i < count; i++) {
            auto meeting = [&](int owner) {
                return (values[i] - values[owner] + float(i * i - owner * owner)) / float(2 * (i - owner));
            };
            while (meeting(owners[last]) <= starts[last]) last--;
            starts[last + 1] = meeting(owners[last]);
            owners[++last] = i;
            starts[last + 1] = kInfinity;
        }
        for (int i = 0, current = 0; i < count; i++) {
            while (starts[current + 1] < float(i)) current++;
            int away = i - owners[current];
            line[i * stride] = values[owners[current]] + float(away * away);
        }
    }

private:
    std::vector<float> values, starts;
    std::vector<int> owners;
};

int FloorToHalf(int value) { return value >= 0 ? value / 2 : (value - 1) / 2; }

// From coverage at twice the field's size, which keeps the edges of wide outlines smooth. A pixel that the
// outline crosses lies as far from it as its coverage is from a half.
GlyphField ToField(const FT_Bitmap& bitmap, int bitmapLeft, int bitmapTop) {
    GlyphField field;
    if (!bitmap.width || !bitmap.rows) return field;
    int left = FloorToHalf(bitmapLeft), top = -FloorToHalf(-bitmapTop);
    int shiftX = bitmapLeft - 2 * left, shiftY = 2 * top - bitmapTop;
    field.left = left - kGlyphSpread;
    field.top = top + kGlyphSpread;
    field.width = (int(bitmap.width) + shiftX + 1) / 2 + 2 * kGlyphSpread;
    field.height = (int(bitmap.rows) + shiftY + 1) / 2 + 2 * kGlyphSpread;

    int width = 2 * field.width, height = 2 * field.height;
    std::vector<float> toShape(std::size_t(width) * height, kFar), toBlank(toShape.size(), 0.f);
    for (int y = 0; y < int(bitmap.rows); y++) {
        for (int x = 0; x < int(bitmap.width); x++) {
            float inside = float(bitmap.buffer[y * bitmap.pitch + x]) / 255.f - 0.5f;
            std::size_t i =
                std::size_t(y + shiftY + 2 * kGlyphSpread) * width + x + shiftX + 2 * kGlyphSpread;
            if (inside == -0.5f) continue;
            toShape[i] = inside < 0 ? inside * inside : 0;
            toBlank[i] = inside == 0.5f ? kFar : inside > 0 ? inside * inside : 0;
        }
    }
    LineTransform transform(std::max(width, height));
    for (auto* distances : {&toShape, &toBlank}) {
        for (int x = 0; x < width; x++) transform.Run(distances->data() + x, height, width);
        for (int y = 0; y < height; y++) transform.Run(distances->data() + std::size_t(y) * width, width, 1);
    }
    auto insideAt = [&](std::size_t i) { return std::sqrt(toBlank[i]) - std::sqrt(toShape[i]); };
    field.pixels.resize(std::size_t(field.width) * field.height);
    for (int y = 0; y < field.height; y++) {
        for (int x = 0; x < field.width; x++) {
            std::size_t i = std::size_t(2 * y) * width + 2 * x;
            float four = insideAt(i) + insideAt(i + 1) + insideAt(i + width) + insideAt(i + width + 1);
            float inside = four / 8 / kGlyphSpread; // -1 .. 1
            field.pixels[std::size_t(y) * field.width + x] =
                std::uint8_t(std::clamp(127.5f + 127.5f * inside, 0.f, 255.f) + 0.5f);
        }
    }
    return field;
}

}

struct GlyphRenderer::Library {
    FT_Library library = nullptr;
    std::map<std::string, FT_Face> faces;
};

GlyphRenderer::GlyphRenderer() : library(std::make_unique<Library>()) {
    if (FT_Init_FreeType(&library->library)) throw Fault("FreeType doesn't start");
}

GlyphRenderer::~GlyphRenderer() { FT_Done_FreeType(library->library); }

GlyphField GlyphRenderer::Render(const std::string& fontFile, std::uint32_t glyph) {
    auto [found, added] = library->faces.try_emplace(fontFile, nullptr);
    FT_Face& face = found->second;
    if (added) {
        if (FT_New_Face(library->library, fontFile.c_str(), 0, &face))
            face = nullptr;
        else
            FT_Set_Pixel_Sizes(face, 0, 2 * kGlyphSize);
    }
    if (!face || FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) ||
        FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL)) {
        LogWarning("no picture of glyph ", glyph, " in ", fontFile);
        return {};
    }
    return ToField(face->glyph->bitmap, face->glyph->bitmap_left, face->glyph->bitmap_top);
}

}
