#include "engine/canvas/Image.h"

#include "engine/canvas/Painter.h"
#include "engine/render/Library.h"

namespace engine {

REGISTER_COMPONENT(Image)

static constexpr const char* kFillNames[] = {"left", "around"};
static_assert(std::size(kFillNames) == std::size_t(FillFrom::Around) + 1);
std::span<const char* const> NamesOf(FillFrom) { return kFillNames; }

void Image::VisitFields(FieldVisitor& visitor) {
    std::string name = spriteName;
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
    if (name == spriteName) return;
    SetSprite(name.empty() ? Assets::Sprite() : Assets::FindSprite(name));
    spriteName = name;
}

void Image::SetSprite(const Assets::Sprite& picture) {
    spriteName.clear();
    sprite = picture;
    texture = picture.missing ? SharedTexture({}) : nullptr; // the placeholder
    GetRect().MarkLayout();
}

void Image::SetTexture(std::shared_ptr<Texture> picture, const Rect& part) {
    spriteName.clear();
    sprite = {.uv = part};
    if (picture) sprite.size = Vec2{float(picture->Width()), float(picture->Height())} * part.Size();
    texture = std::move(picture);
    GetRect().MarkLayout();
}

void Image::OnAwake() {
    const Vec2 size = sprite.size;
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
    return texture || !sprite.image.empty() ? Along(sprite.size, axis) : Graphic::Preferred(axis);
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

struct Side {
    float length;    // on the canvas
    float native;    // on the picture, in its own units
    float low, high; // its ends, in these too: they keep their size, and what lies between them stretches
};

// The middle is squeezed to half its size at most, else it would blur into a line: where 60 pixels have room
// for 10, the 20 in its centre are seen. Tells which part of the picture is left out at either end.
float LeftOut(const Side& side, float length, float whole) {
    constexpr float kMostSqueezed = 2;
    const float shown = side.native > 0 ? kMostSqueezed * length / side.native : 1;
    return side.low + side.high > 0 ? std::max(0.f, whole - shown) / 2 : 0;
}

// What is seen of a side between two places. `scale`: of its ends.
Cells Cut(const Side& side, float scale, float from, float to) {
    const auto& [length, native, low, high] = side;
    const float places[] = {0, low * scale, length - high * scale, length};
    const float uvs[] = {0, native > 0 ? low / native : 0, native > 0 ? 1 - high / native : 1, 1};
    const float leftOut = LeftOut(side, places[2] - places[1], uvs[2] - uvs[1]);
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
    if (!texture && !sprite.image.empty()) texture = SharedPicture(sprite.image);
    Placed placed = PlacePicture();
    const Rect& place = placed.place;
    if (fillFrom == FillFrom::Around) return DrawAround(painter, place);
    placed.to.x -= (placed.to.x - placed.from.x) * (1 - Clamp01(fill));
    const Rect& uv = sprite.uv;
    const Assets::Border& slice = sprite.slice;
    const float scale = EdgeScale(place);
    const Cells columns =
        Cut({place.width, sprite.size.x, slice.left, slice.right}, scale, placed.from.x, placed.to.x);
    const Cells rows =
        Cut({place.height, sprite.size.y, slice.top, slice.bottom}, scale, placed.from.y, placed.to.y);
    const int count = columns.count * rows.count;
    if (count == 0) return;
    const std::uint32_t packed = painter.Pack(color);
    const bool shines = shine > 0 && shine < 1;
    const auto set = [&](BatchVertex& corner, float x, float y, float u, float v) { // from the top left
        const Vec2 local{place.x + x, place.y + place.height - y};
        const Vec2 onTexture{uv.x + uv.width * (flipped ? 1 - u : u), uv.y + uv.height * v};
        painter.Set(corner, local, onTexture, packed);
        if (shines) corner.shine = ShineAt({x / place.width, y / place.height});
    };
    BatchVertex* corners = painter.batch.Quads(texture.get(), count);
    for (const Cell& row : rows)
        for (const Cell& column : columns) {
            set(corners[0], column.from, row.to, column.uvFrom, row.uvTo);
            set(corners[1], column.from, row.from, column.uvFrom, row.uvFrom);
            set(corners[2], column.to, row.from, column.uvTo, row.uvFrom);
            set(corners[3], column.to, row.to, column.uvTo, row.uvTo);
            corners += 4;
        }
}

Image::Placed Image::PlacePicture() const {
    const Rect rectangle = GetRect().LocalRect();
    const Vec2 size = sprite.size;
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
    const Assets::Border& slice = sprite.slice;
    const float edgesAcross = slice.left + slice.right, edgesDown = slice.top + slice.bottom;
    float scale = 1;
    if (edgesAcross > place.width) scale = place.width / edgesAcross;
    if (edgesDown > place.height) scale = std::min(scale, place.height / edgesDown);
    return scale;
}

// ---- a fill that runs around

namespace {

// Where the fan's pieces meet: at both ends, and in the corners between them.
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

// A fan from the middle to the rim.
void Image::DrawAround(Painter& painter, const Rect& place) const {
    constexpr Vec2 kMiddle{0.5f, 0.5f};
    const float end = arc.x + arc.y * Clamp01(fill);
    const std::uint32_t packed = painter.Pack(color), clear = painter.Pack({color.r, color.g, color.b, 0});
    // Of four parts of the rectangle, from the lower left. The last two corners may be clear.
    const auto addQuad = [&](const std::array<Vec2, 4>& parts, std::uint32_t lastColor) {
        BatchVertex* corners = painter.batch.Quads(texture.get(), 1);
        for (std::size_t i = 0; i < 4; i++) {
            const Vec2 part{Clamp01(parts[i].x), Clamp01(parts[i].y)};
            painter.Set(corners[i], place.Min() + place.Size() * part,
                        sprite.uv.Min() + sprite.uv.Size() * Vec2{part.x, 1 - part.y},
                        i < 2 ? packed : lastColor);
        }
    };
    const std::vector<float> rays = RaysBetween(arc.x, end);
    for (std::size_t i = 1; i < rays.size(); i++) // triangles
        addQuad({kMiddle, OnRim(rays[i - 1]), OnRim(rays[i]), OnRim(rays[i])}, packed);
    if (end == arc.x || std::abs(end - arc.x) >= 360) return;
    // Both ends fade out, about a pixel wide, so that they look smooth.
    const auto addSoftEdge = [&](float ray, float clockwise) {
        const Vec2 aside{std::cos(ToRadians(ray)), -std::sin(ToRadians(ray))};
        const Vec2 soft = aside * clockwise / place.Size();
        addQuad({kMiddle, OnRim(ray), OnRim(ray) + soft, kMiddle + soft}, clear);
    };
    const float soft = end > arc.x ? 2 : -2;
    addSoftEdge(arc.x, -soft);
    addSoftEdge(end, soft);
}

// ---- the band of light

// What BatchVertex::shine wants. The band leans, and starts and ends outside of the picture.
float Image::ShineAt(Vec2 part) const {
    constexpr float kLean = 0.25f, kWidth = 0.3f; // parts of the picture's width
    const float half = kWidth / 2, along = part.x + kLean * part.y;
    return (along - Lerp(-half, 1 + kLean + half, shine)) / half;
}

}
