#include "engine/canvas/Image.h"

#include "engine/canvas/Painter.h"
#include "engine/render/Library.h"

namespace engine {

REGISTER_COMPONENT(Image)

static constexpr const char* kFillNames[] = {"left", "around"};
static_assert(std::size(kFillNames) == std::size_t(FillFrom::Around) + 1);
std::span<const char* const> NamesOf(FillFrom) { return kFillNames; }

void Image::VisitFields(FieldVisitor& visitor) {
    std::string name = sprite;
    visitor("sprite", name);
    SetSprite(name);
    visitor("fill", fill);
    visitor("fillFrom", fillFrom);
    visitor("arc", arc);
    visitor("flipped", flipped);
    visitor("whole", whole);
    visitor("covers", covers);
    visitor("shine", shine);
    Graphic::VisitFields(visitor);
}

void Image::SetSprite(std::string_view name) {
    if (name == sprite) return;
    SetSprite(name.empty() ? Assets::Sprite() : Assets::FindSprite(name));
    sprite = name;
}

void Image::SetSprite(const Assets::Sprite& picture) {
    sprite.clear();
    source = picture.image;
    uv = picture.uv;
    size = picture.size;
    slice = picture.slice;
    texture = picture.missing ? SharedTexture({}) : nullptr;
    GetRect().MarkLayout();
}

void Image::SetTexture(std::shared_ptr<Texture> picture, const Rect& part) {
    sprite.clear();
    source.clear();
    texture = std::move(picture);
    uv = part;
    slice = {};
    size = texture ? Vec2{float(texture->Width()), float(texture->Height())} * part.Size() : Vec2{};
    GetRect().MarkLayout();
}

void Image::OnAwake() {
    if (size.x <= 0 || size.y <= 0) return;
    RectTransform& rect = GetRect();
    Vec2 wanted = rect.Size();
    // Where the anchors differ, the width or height follows the parent.
    const bool needsWidth = wanted.x == 0 && rect.AnchorMin().x == rect.AnchorMax().x;
    const bool needsHeight = wanted.y == 0 && rect.AnchorMin().y == rect.AnchorMax().y;
    if (needsWidth && needsHeight)
        wanted = size;
    else if (needsWidth)
        wanted.x = wanted.y * size.x / size.y;
    else if (needsHeight)
        wanted.y = wanted.x * size.y / size.x;
    rect.SetSize(wanted);
}

float Image::Preferred(int axis) {
    return texture || !source.empty() ? Along(size, axis) : Graphic::Preferred(axis);
}

// ---- drawing, in up to nine parts: the corners, the sides and the middle

namespace {

// What is seen of one of the three parts of an axis, and its place on the picture, from the left or the top.
struct Cell {
    float from, to, uvFrom, uvTo;
};
struct Cells {
    std::array<Cell, 3> cells;
    int count = 0;
    const Cell* begin() const { return cells.data(); }
    const Cell* end() const { return cells.data() + count; }
};

// Draws a side that is `native` long on `length` units. Its ends `low` and `high` keep their size, times
// `scale`, and what lies between them stretches. Only what is between `from` and `to` is seen.
Cells Cut(float length, float native, float low, float high, float scale, float from, float to) {
    const float places[] = {0, low * scale, length - high * scale, length};
    const float uvs[] = {0, native > 0 ? low / native : 0, native > 0 ? 1 - high / native : 1, 1};
    // A middle that is nearly gone shows its own centre. All of it would blur into a line.
    constexpr float kMostSqueezed = 2;
    const float middle = places[2] - places[1];
    const float shown = native > 0 ? kMostSqueezed * middle / native : 1;
    const float leftOut = low + high > 0 ? std::max(0.f, uvs[2] - uvs[1] - shown) / 2 : 0; // at either end
    Cells cells;
    for (int i = 0; i < 3; i++) {
        const float begin = places[i], end = places[i + 1];
        const float seenFrom = std::max(begin, from), seenTo = std::min(end, to);
        if (seenTo <= seenFrom) continue;
        const float cut = i == 1 ? leftOut : 0;
        const auto uvAt = [&](float place) {
            return Lerp(uvs[i] + cut, uvs[i + 1] - cut, (place - begin) / (end - begin));
        };
        cells.cells[std::size_t(cells.count)] = {seenFrom, seenTo, uvAt(seenFrom), uvAt(seenTo)};
        cells.count++;
    }
    return cells;
}

}

void Image::Draw(Painter& painter) {
    if (!texture && !source.empty()) texture = SharedPicture(source);
    Placed placed = PlacePicture();
    const Rect& place = placed.place;
    if (fillFrom == FillFrom::Around) return DrawAround(painter, place);
    placed.to.x -= (placed.to.x - placed.from.x) * (1 - Clamp01(fill));
    const float scale = EdgeScale(place);
    const Cells columns =
        Cut(place.width, size.x, slice.left, slice.right, scale, placed.from.x, placed.to.x);
    const Cells rows = Cut(place.height, size.y, slice.top, slice.bottom, scale, placed.from.y, placed.to.y);
    const int count = columns.count * rows.count;
    if (count == 0) return;

    BatchVertex* vertex = painter.batch.Quads(texture.get(), count);
    const std::uint32_t packed = painter.Pack(color);
    const bool shines = shine > 0 && shine < 1;
    const auto addCorner = [&](float x, float y, float u, float v) { // from the top left
        const Vec2 local{place.x + x, place.y + place.height - y};
        const Vec2 onTexture{uv.x + uv.width * (flipped ? 1 - u : u), uv.y + uv.height * v};
        painter.Set(*vertex, local, onTexture, packed);
        if (shines) vertex->shine = ShineAt({x / place.width, y / place.height});
        vertex++;
    };
    for (const Cell& row : rows)
        for (const Cell& column : columns) {
            addCorner(column.from, row.to, column.uvFrom, row.uvTo);
            addCorner(column.from, row.from, column.uvFrom, row.uvFrom);
            addCorner(column.to, row.from, column.uvTo, row.uvFrom);
            addCorner(column.to, row.to, column.uvTo, row.uvTo);
        }
}

Image::Placed Image::PlacePicture() const {
    const Rect rectangle = GetRect().LocalRect();
    const bool keepsProportions = (whole || covers) && size.x > 0 && size.y > 0;
    if (!keepsProportions) return {rectangle, {}, rectangle.Size()};
    const float across = rectangle.width / size.x, down = rectangle.height / size.y;
    const Vec2 grown = size * (covers ? std::max(across, down) : std::min(across, down));
    const Vec2 corner = rectangle.Center() - grown / 2;
    const Vec2 from = covers ? (grown - rectangle.Size()) / 2 : Vec2{};
    return {{corner.x, corner.y, grown.x, grown.y}, from, grown - from};
}

// Less than 1 where the edges that keep their size don't fit.
float Image::EdgeScale(const Rect& place) const {
    const float edgesAcross = slice.left + slice.right, edgesDown = slice.top + slice.bottom;
    float scale = 1;
    if (edgesAcross > place.width) scale = place.width / edgesAcross;
    if (edgesDown > place.height) scale = std::min(scale, place.height / edgesDown);
    return scale;
}

// ---- a fill that runs around

namespace {

// Where the fan's pieces meet: at both ends, and in the corners between them, at 45 degrees and so on.
std::vector<float> RaysBetween(float begin, float end) {
    const float low = std::min(begin, end), high = std::max(begin, end);
    std::vector<float> rays{begin};
    for (float corner = std::floor(low / 90) * 90 + 45; corner < high; corner += 90)
        if (corner > low) rays.push_back(corner);
    if (end < begin) std::reverse(rays.begin() + 1, rays.end());
    rays.push_back(end);
    return rays;
}

// Where the ray leaves a square of size 1, from its lower left corner.
Vec2 OnRim(float degrees) {
    const Vec2 way{std::sin(ToRadians(degrees)), std::cos(ToRadians(degrees))};
    return Vec2{0.5f, 0.5f} + way / (2 * std::max(std::abs(way.x), std::abs(way.y)));
}

}

// A fan from the middle to the rim. Its pieces meet the rim in corners only.
void Image::DrawAround(Painter& painter, const Rect& place) const {
    constexpr Vec2 kMiddle{0.5f, 0.5f};
    const float end = arc.x + arc.y * Clamp01(fill);
    const std::vector<float> rays = RaysBetween(arc.x, end);
    const bool hasEdges = end != arc.x && std::abs(end - arc.x) < 360;
    const int pieces = int(rays.size()) - 1, count = hasEdges ? pieces + 2 : pieces;
    BatchVertex* vertex = painter.batch.Quads(texture.get(), count);
    const std::uint32_t packed = painter.Pack(color), clear = painter.Pack({color.r, color.g, color.b, 0});
    const auto addCorner = [&](Vec2 part, std::uint32_t shade) { // from the lower left
        part = {Clamp01(part.x), Clamp01(part.y)};
        painter.Set(*vertex, place.Min() + place.Size() * part,
                    uv.Min() + uv.Size() * Vec2{part.x, 1 - part.y}, shade);
        vertex++;
    };
    for (int i = 0; i < pieces; i++) {
        addCorner(kMiddle, packed);
        addCorner(OnRim(rays[i]), packed);
        addCorner(OnRim(rays[i + 1]), packed);
        addCorner(OnRim(rays[i + 1]), packed); // a triangle
    }
    if (!hasEdges) return;
    // Both ends fade out, about a pixel wide, so that they look smooth.
    constexpr float kSoft = 2;
    for (const float ray : {arc.x, end}) {
        const float outwards = (ray == end) == (end > arc.x) ? kSoft : -kSoft;
        const Vec2 aside{std::cos(ToRadians(ray)), -std::sin(ToRadians(ray))};
        const Vec2 soft = aside * outwards / place.Size();
        addCorner(kMiddle, packed);
        addCorner(OnRim(ray), packed);
        addCorner(OnRim(ray) + soft, clear);
        addCorner(kMiddle + soft, clear);
    }
}

// ---- the band of light

// What BatchVertex::shine wants. The band leans, and starts and ends outside of the picture.
float Image::ShineAt(Vec2 part) const {
    constexpr float kLean = 0.25f, kWidth = 0.3f; // parts of the picture's width
    const float half = kWidth / 2, along = part.x + kLean * part.y;
    return (along - Lerp(-half, 1 + kLean + half, shine)) / half;
}

}
