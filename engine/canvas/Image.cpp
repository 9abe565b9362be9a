#include "engine/canvas/Image.h"

#include "engine/canvas/Painter.h"
#include "engine/render/Library.h"

namespace engine {

REGISTER_COMPONENT(Image)

std::span<const char* const> NamesOf(FillFrom) {
    static const char* const names[] = {"left", "right", "bottom", "top", "around"};
    return names;
}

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
    visitor("shineWidth", shineWidth);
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
    Vec2 now = rect.Size();
    bool isFixed[] = {rect.AnchorMin().x == rect.AnchorMax().x, rect.AnchorMin().y == rect.AnchorMax().y};
    bool needsWidth = isFixed[0] && now.x == 0, needsHeight = isFixed[1] && now.y == 0;
    if (needsWidth && needsHeight)
        now = size;
    else if (needsWidth)
        now.x = now.y * size.x / size.y;
    else if (needsHeight)
        now.y = now.x * size.y / size.x;
    rect.SetSize(now);
}

float Image::Preferred(int axis) {
    return texture || !source.empty() ? Along(size, axis) : Graphic::Preferred(axis);
}

namespace {

// One of up to three parts of an axis, from the left or the top.
struct Cell {
    float from, to, uvFrom, uvTo;
};
struct Cells {
    std::array<Cell, 3> cells;
    int count = 0;
    const Cell* begin() const { return cells.data(); }
    const Cell* end() const { return cells.data() + count; }
};

// `low` and `high` keep their size; only what lies between `from` and `to` is seen.
Cells Cut(float length, float native, float low, float high, float scale, float from, float to) {
    const float places[] = {0, low * scale, length - high * scale, length};
    const float uvs[] = {0, native > 0 ? low / native : 0, native > 0 ? 1 - high / native : 1, 1};
    // A middle that is nearly gone shows its own centre. All of it would blur into a line.
    constexpr float kMostSqueezed = 2;
    const float middle = places[2] - places[1], shown = native > 0 ? kMostSqueezed * middle / native : 1;
    const float left = low + high > 0 ? std::max(0.f, uvs[2] - uvs[1] - shown) / 2 : 0;
    Cells cells;
    for (int i = 0; i < 3; i++) {
        float a = places[i], b = places[i + 1], seenFrom = std::max(a, from), seenTo = std::min(b, to);
        if (seenTo <= seenFrom) continue;
        const float cut = i == 1 ? left : 0;
        auto uvAt = [&](float place) { return Lerp(uvs[i] + cut, uvs[i + 1] - cut, (place - a) / (b - a)); };
        cells.cells[std::size_t(cells.count++)] = {seenFrom, seenTo, uvAt(seenFrom), uvAt(seenTo)};
    }
    return cells;
}

}

void Image::Draw(Painter& painter) {
    if (!texture && !source.empty()) texture = SharedPicture(source);
    Rect place = GetRect().LocalRect();
    Vec2 from, to = place.Size(); // what is seen of it, from the top left
    if ((whole || covers) && size.x > 0 && size.y > 0) {
        float across = place.width / size.x, down = place.height / size.y;
        Vec2 grown = size * (covers ? std::max(across, down) : std::min(across, down));
        Vec2 corner = place.Center() - grown / 2;
        if (covers) from = (grown - place.Size()) / 2;
        to = grown - from;
        place = {corner.x, corner.y, grown.x, grown.y};
    }
    if (fillFrom == FillFrom::Around) return DrawAround(painter, place);
    float scale = 1; // of edges that don't fit
    if (float edges = slice.left + slice.right; edges > place.width) scale = place.width / edges;
    if (float edges = slice.top + slice.bottom; edges > place.height)
        scale = std::min(scale, place.height / edges);

    Vec2 hidden = (to - from) * (1 - Clamp01(fill));
    if (fillFrom == FillFrom::Left) to.x -= hidden.x;
    if (fillFrom == FillFrom::Right) from.x += hidden.x;
    if (fillFrom == FillFrom::Top) to.y -= hidden.y;
    if (fillFrom == FillFrom::Bottom) from.y += hidden.y;
    Cells columns = Cut(place.width, size.x, slice.left, slice.right, scale, from.x, to.x);
    Cells rows = Cut(place.height, size.y, slice.top, slice.bottom, scale, from.y, to.y);
    int count = columns.count * rows.count;
    if (!count) return;

    BatchVertex* vertex = texture ? painter.batch.Quads(*texture, count) : painter.batch.Quads(count);
    std::uint32_t packed = painter.Pack(color);
    bool shines = shine > 0 && shine < 1;
    for (const Cell& row : rows)
        for (const Cell& column : columns) {
            auto corner = [&](float x, float y, float u, float v) {
                Vec2 local{place.x + x, place.y + place.height - y};
                painter.Set(*vertex, local, {uv.x + uv.width * (flipped ? 1 - u : u), uv.y + uv.height * v},
                            packed);
                if (shines) vertex->shine = ShineAt({x / place.width, y / place.height});
                vertex++;
            };
            corner(column.from, row.to, column.uvFrom, row.uvTo);
            corner(column.from, row.from, column.uvFrom, row.uvFrom);
            corner(column.to, row.from, column.uvTo, row.uvFrom);
            corner(column.to, row.to, column.uvTo, row.uvTo);
        }
}

// A fan from the middle to the rim. Its pieces meet the rim in corners only.
void Image::DrawAround(Painter& painter, const Rect& place) const {
    const float end = arc.x + arc.y * Clamp01(fill);
    std::vector<float> rays{arc.x};
    for (float corner = std::floor(std::min(arc.x, end) / 90) * 90 + 45; corner < std::max(arc.x, end);
         corner += 90)
        if (corner > std::min(arc.x, end)) rays.push_back(corner);
    if (end < arc.x) std::reverse(rays.begin() + 1, rays.end());
    rays.push_back(end);

    const bool hasEdges = end != arc.x && std::abs(end - arc.x) < 360;
    const int count = int(rays.size()) - 1, all = hasEdges ? count + 2 : count;
    BatchVertex* vertex = texture ? painter.batch.Quads(*texture, all) : painter.batch.Quads(all);
    const std::uint32_t packed = painter.Pack(color), clear = painter.Pack({color.r, color.g, color.b, 0});
    const auto put = [&](Vec2 part, std::uint32_t shade) { // from the lower left
        part = {Clamp01(part.x), Clamp01(part.y)};
        painter.Set(*vertex++, place.Min() + place.Size() * part,
                    uv.Min() + uv.Size() * Vec2{part.x, 1 - part.y}, shade);
    };
    const auto rim = [](float degrees) {
        const Vec2 way{std::sin(ToRadians(degrees)), std::cos(ToRadians(degrees))};
        return Vec2{0.5f, 0.5f} + way / (2 * std::max(std::abs(way.x), std::abs(way.y)));
    };
    constexpr Vec2 kMiddle{0.5f, 0.5f};
    for (int i = 0; i < count; i++) {
        put(kMiddle, packed);
        put(rim(rays[i]), packed);
        put(rim(rays[i + 1]), packed);
        put(rim(rays[i + 1]), packed);
    }
    if (!hasEdges) return;
    constexpr float kSoft = 2; // about a pixel
    for (const float ray : {arc.x, end}) {
        const float beyond = (ray == end) == (end > arc.x) ? kSoft : -kSoft;
        const Vec2 soft = Vec2{std::cos(ToRadians(ray)), -std::sin(ToRadians(ray))} * beyond / place.Size();
        put(kMiddle, packed);
        put(rim(ray), packed);
        put(rim(ray) + soft, clear);
        put(kMiddle + soft, clear);
    }
}

// The band leans, and starts and ends outside.
float Image::ShineAt(Vec2 part) const {
    constexpr float kLean = 0.25f;
    float half = shineWidth / 2, along = part.x + kLean * part.y;
    return (along - Lerp(-half, 1 + kLean + half, shine)) / half;
}

}
