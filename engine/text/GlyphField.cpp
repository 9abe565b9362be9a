#include "engine/text/GlyphField.h"

#include "engine/base/Guard.h"
#include "engine/text/FontFile.h"

#include <ft2build.h>
#include <hb.h>
#include FT_OUTLINE_H

#include <cmath>
#include <limits>
#include <map>
#include <type_traits>

namespace engine {
namespace {

constexpr float kFar = 1e10f;
constexpr float kInfinity = std::numeric_limits<float>::infinity();

// Turns a line of squared distances into those to the nearest pixel when steps along the line count, too: the
// algorithm of Felzenszwalb and Huttenlocher. A parabola stands on each pixel, as high as its distance. What
// is looked for is the lowest of them at each place.
class LineTransform {
public:
    explicit LineTransform(int longest) : values(longest), owners(longest), starts(longest + 1) {}

    // `stride`: from each of the pixels to the next.
    void Run(float* line, int count, int stride) {
        for (int i = 0; i < count; i++) values[i] = line[i * stride];
        int last = 0;
        owners[0] = 0;
        starts[0] = -kInfinity;
        starts[1] = kInfinity;
        for (int i = 1; i < count; i++) {
            const auto meeting = [&](int owner) { // of its parabola with that of i
                return (values[i] - values[owner] + float(i * i - owner * owner)) / float(2 * (i - owner));
            };
            while (meeting(owners[last]) <= starts[last]) last--;
            starts[last + 1] = meeting(owners[last]);
            last++;
            owners[last] = i;
            starts[last + 1] = kInfinity;
        }
        int current = 0;
        for (int i = 0; i < count; i++) {
            while (starts[current + 1] < float(i)) current++;
            const int away = i - owners[current];
            line[i * stride] = values[owners[current]] + float(away * away);
        }
    }

private:
    std::vector<float> values;
    std::vector<int> owners;   // whose parabolas are the lowest somewhere, from the left
    std::vector<float> starts; // from where on each is
};

void TransformAll(std::vector<float>& distances, int width, int height) {
    LineTransform transform(std::max(width, height));
    for (int x = 0; x < width; x++) transform.Run(distances.data() + x, height, width);
    for (int y = 0; y < height; y++) transform.Run(distances.data() + std::size_t(y) * width, width, 1);
}

// From squared distances at twice the field's size: to the nearest pixel of the letter, and of what isn't.
void FillPixels(GlyphField& field, const std::vector<float>& toLetter, const std::vector<float>& toBlank) {
    const auto insideAt = [&](std::size_t i) { return std::sqrt(toBlank[i]) - std::sqrt(toLetter[i]); };
    const int width = 2 * field.width;
    field.pixels.resize(std::size_t(field.width) * field.height);
    for (int y = 0; y < field.height; y++) {
        for (int x = 0; x < field.width; x++) {
            const std::size_t i = std::size_t(2 * y) * width + 2 * x;
            const float four = insideAt(i) + insideAt(i + 1) + insideAt(i + width) + insideAt(i + width + 1);
            const float inside = four / 8 / kGlyphSpread; // -1 .. 1
            field.pixels[std::size_t(y) * field.width + x] =
                std::uint8_t(std::clamp(127.5f + 127.5f * inside, 0.f, 255.f) + 0.5f);
        }
    }
}

// The bitmap tells how much of each pixel is covered, at twice the field's size, which keeps the edges of
// wide outlines smooth. A pixel that the outline crosses lies as far from it as its coverage is from a half.
GlyphField ToField(const FT_Bitmap& bitmap, int bitmapLeft, int bitmapTop) {
    GlyphField field;
    field.left = (bitmapLeft >> 1) - kGlyphSpread; // halves, rounded outwards
    field.top = -(-bitmapTop >> 1) + kGlyphSpread;
    // Where the bitmap lies in the field.
    const int firstX = bitmapLeft - 2 * field.left, firstY = 2 * field.top - bitmapTop;
    field.width = (firstX + int(bitmap.width) + 1) / 2 + kGlyphSpread;
    field.height = (firstY + int(bitmap.rows) + 1) / 2 + kGlyphSpread;

    const int width = 2 * field.width, height = 2 * field.height;
    std::vector<float> toLetter(std::size_t(width) * height, kFar), toBlank(toLetter.size(), 0.f);
    for (int y = 0; y < int(bitmap.rows); y++) {
        for (int x = 0; x < int(bitmap.width); x++) {
            const float inside = float(bitmap.buffer[y * bitmap.pitch + x]) / 255.f - 0.5f;
            if (inside == -0.5f) continue;
            const std::size_t i = std::size_t(firstY + y) * width + firstX + x;
            toLetter[i] = inside < 0 ? inside * inside : 0;
            toBlank[i] = inside > 0 ? inside * inside : 0;
            if (inside == 0.5f) toBlank[i] = kFar;
        }
    }
    TransformAll(toLetter, width, height);
    TransformAll(toBlank, width, height);
    FillPixels(field, toLetter, toBlank);
    return field;
}

// A glyph's outline as FreeType fills it: in 1/64 pixels, at twice the field's size.
class Outline {
public:
    explicit Outline(hb_font_t* font, std::uint32_t glyph)
        : scale(kEm / float(hb_face_get_upem(hb_font_get_face(font)))) {
#if HB_VERSION_ATLEAST(7, 0, 0)
        hb_font_draw_glyph(font, glyph, Functions(), this);
#else
        hb_font_get_glyph_shape(font, glyph, Functions(), this);
#endif
    }

    // It has far more points than the largest signs, which are long Arabic words and pictures of many lines,
    // or it goes too far.
    bool IsTooMuch() const { return isTooMuch; }
    bool IsBlank() const { return points.empty(); }

    FT_Outline View() { // of this object's points
        FT_Outline view{};
        view.n_points = short(points.size());
        view.n_contours = short(ends.size());
        view.points = points.data();
        view.tags = tags.data();
        view.contours = ends.data();
        return view;
    }

private:
    static constexpr std::size_t kMostPoints = 10000;
    static constexpr float kEm = 2 * kGlyphSize * 64, kFarthest = 16 * kEm, kLongest = 1000 * kEm;

    void Add(float x, float y, char kind) {
        x *= scale;
        y *= scale;
        if (!points.empty())
            length += std::abs(x - float(points.back().x)) + std::abs(y - float(points.back().y));
        const bool isNear = std::abs(x) < kFarthest && std::abs(y) < kFarthest; // not if it is no number
        if (points.size() >= kMostPoints || length > kLongest || !isNear) isTooMuch = true;
        if (isTooMuch) return;
        points.push_back({std::lround(x), std::lround(y)});
        tags.push_back(kind);
    }
    void Close() {
        const int last = int(points.size()) - 1, lastEnd = ends.empty() ? -1 : ends.back();
        if (last > lastEnd) ends.push_back(short(last));
    }

    // What the font library calls for each part of the outline, with this object as `self`.
    static void AddTo(void* self, float x, float y, char kind) {
        static_cast<Outline*>(self)->Add(x, y, kind);
    }
    static hb_draw_funcs_t* Functions() {
        using Caller = hb_draw_funcs_t;
        using State = hb_draw_state_t;
        const auto goTo = [](Caller*, void* self, State*, float x, float y, void*) {
            AddTo(self, x, y, FT_CURVE_TAG_ON);
        };
        const auto curve = [](Caller*, void* self, State*, float x1, float y1, float x, float y, void*) {
            AddTo(self, x1, y1, FT_CURVE_TAG_CONIC);
            AddTo(self, x, y, FT_CURVE_TAG_ON);
        };
        const auto cubicCurve = [](Caller*, void* self, State*, float x1, float y1, float x2, float y2,
                                   float x, float y, void*) {
            AddTo(self, x1, y1, FT_CURVE_TAG_CUBIC);
            AddTo(self, x2, y2, FT_CURVE_TAG_CUBIC);
            AddTo(self, x, y, FT_CURVE_TAG_ON);
        };
        const auto close = [](Caller*, void* self, State*, void*) { static_cast<Outline*>(self)->Close(); };
        static hb_draw_funcs_t* const functions = [&] {
            hb_draw_funcs_t* made = hb_draw_funcs_create();
            hb_draw_funcs_set_move_to_func(made, goTo, nullptr, nullptr);
            hb_draw_funcs_set_line_to_func(made, goTo, nullptr, nullptr);
            hb_draw_funcs_set_quadratic_to_func(made, curve, nullptr, nullptr);
            hb_draw_funcs_set_cubic_to_func(made, cubicCurve, nullptr, nullptr);
            hb_draw_funcs_set_close_path_func(made, close, nullptr, nullptr);
            hb_draw_funcs_make_immutable(made);
            return made;
        }();
        return functions;
    }

    const float scale;
    std::vector<FT_Vector> points;
    std::vector<std::remove_pointer_t<decltype(FT_Outline::tags)>> tags;     // signed until FreeType 2.13.3
    std::vector<std::remove_pointer_t<decltype(FT_Outline::contours)>> ends; // the last point of each contour
    float length = 0;
    bool isTooMuch = false;
};

}

struct GlyphRenderer::Library {
    struct Font {
        FontPointer source{nullptr, hb_font_destroy};
        double area = 0; // of all letters so far, in pixels
        int count = 0;

        // Counts a letter. Single ones may be large, but not all: then it gives false.
        bool TakeRoomFor(double size) {
            constexpr double kMostOnAverage = 4 * 4 * kGlyphSize * kGlyphSize; // 4 square em
            constexpr int kSpare = 30;                                         // letters
            area += size;
            count++;
            return area < kMostOnAverage * (count + kSpare);
        }
    };
    FT_Library rasterizer = nullptr;
    std::map<std::string, Font> fonts;
};

GlyphRenderer::GlyphRenderer() : library(std::make_unique<Library>()) {}
GlyphRenderer::~GlyphRenderer() { FT_Done_FreeType(library->rasterizer); }

// `box`: the pixels that the outline reaches.
static std::optional<GlyphField> Rasterize(FT_Library rasterizer, FT_Outline& shape, const FT_BBox& box) {
    const int width = int(box.xMax - box.xMin), height = int(box.yMax - box.yMin);
    std::vector<std::uint8_t> pixels(std::size_t(width) * height);
    FT_Bitmap bitmap{};
    bitmap.width = unsigned(width);
    bitmap.rows = unsigned(height);
    bitmap.pitch = width;
    bitmap.buffer = pixels.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Translate(&shape, -box.xMin * 64, -box.yMin * 64);
    if (FT_Outline_Get_Bitmap(rasterizer, &shape, &bitmap)) return std::nullopt;
    return ToField(bitmap, int(box.xMin), int(box.yMax));
}

std::optional<GlyphField> GlyphRenderer::Render(const std::string& fontFile, std::uint32_t glyph) {
    FT_Library& rasterizer = library->rasterizer;
    if (!rasterizer && FT_Init_FreeType(&rasterizer)) throw Fault("FreeType doesn't start");
    Library::Font& font = library->fonts[fontFile];
    if (!font.source) font.source = OpenFont(fontFile);
    hb_font_t* source = font.source.get();
    const bool isThere = glyph < hb_face_get_glyph_count(hb_font_get_face(source));
    if (!isThere || !IsSimple(source, glyph)) return std::nullopt;
    Outline outline(source, glyph);
    if (outline.IsTooMuch()) return std::nullopt;
    if (outline.IsBlank()) return GlyphField();

    FT_Outline shape = outline.View();
    FT_BBox box;
    FT_Outline_Get_CBox(&shape, &box);
    box = {box.xMin >> 6, box.yMin >> 6, (box.xMax + 63) >> 6, (box.yMax + 63) >> 6};
    const double area = double(box.xMax - box.xMin) * double(box.yMax - box.yMin);
    if (area == 0) return GlyphField();
    if (!font.TakeRoomFor(area)) return std::nullopt;
    return Rasterize(rasterizer, shape, box);
}

}
