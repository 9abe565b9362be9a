#include "tools/stage/Sight.h"

#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Screen.h"

using namespace engine;

namespace {

// `part`: from the upper left corner of the sprite, 0 to 1.
Color PixelOf(const Assets::Sprite& sprite, Vec2 part) {
    static std::map<std::string, ImageData> pictures; // by file
    if (!pictures.contains(sprite.image)) pictures[sprite.image] = Assets::LoadImage(sprite.image);
    const ImageData& picture = pictures[sprite.image];
    const auto at = [](float length, float place) {
        return std::size_t(std::clamp(place * length, 0.f, length - 1));
    };
    const std::size_t x = at(float(picture.width), sprite.uv.x + part.x * sprite.uv.width),
                      y = at(float(picture.height), sprite.uv.y + part.y * sprite.uv.height);
    const auto* pixel = &picture.pixels[(y * std::size_t(picture.width) + x) * 4];
    const float alpha = std::max<float>(pixel[3], 1); // which the colours are multiplied by
    return {float(pixel[0]) / alpha, float(pixel[1]) / alpha, float(pixel[2]) / alpha, float(pixel[3]) / 255};
}

// Where a picture of this size is drawn when it keeps its proportions: all of it within the place or, if it
// `covers` that, with what stands out cut off.
Rect Fitted(const Rect& place, Vec2 size, bool covers) {
    const float across = place.width / size.x, down = place.height / size.y;
    const Vec2 grown = size * (covers ? std::max(across, down) : std::min(across, down));
    const Vec2 corner = place.Center() - grown / 2;
    return {corner.x, corner.y, grown.x, grown.y};
}

// Adds what is seen on one canvas to `all`.
class Eye {
public:
    Eye(const Canvas& canvas, std::vector<Seen>& all) : canvas(canvas), all(all) {}

    void LookAtCanvas() const {
        const Vec2 size = canvas.Owner().rect->Size();
        Look(canvas.Owner(), {.window = {0, 0, size.x, size.y}});
    }

private:
    void Look(const Object& object, Surroundings around) const {
        const RectTransform& rect = *object.rect;
        const auto isOn = [](auto* part) { return part && part->IsActive(); };
        if (isOn(rect.group)) {
            around.alpha *= Clamp01(rect.group->alpha);
            around.light *= Clamp01(rect.group->light);
        }
        if (around.alpha <= 0) return;
        const bool isOnlyMask = isOn(rect.mask) && !rect.mask->showsGraphic;
        if (isOn(rect.graphic) && !isOnlyMask) Add(around, *rect.graphic);
        if (auto* list = object.Get<ScrollView>()) around.list = list; // even if a guide has switched it off
        if (isOn(rect.mask))
            around.window = Common(around.window, OnScreen(canvas, object, rect.LocalRect()));
        for (const auto& child : object.Children())
            if (child->IsActive() && child->rect) Look(*child, around);
    }

    void Add(const Surroundings& around, Graphic& graphic) const {
        Seen seen{around, &graphic};
        seen.alpha *= graphic.color.a;
        seen.image = dynamic_cast<Image*>(&graphic);
        seen.text = dynamic_cast<Text*>(&graphic);
        if (seen.text && seen.text->Shown().empty()) return;
        const Rect local = seen.text ? seen.text->AreaOfLines() : graphic.GetRect().LocalRect();
        seen.place = OnScreen(canvas, graphic.Owner(), local);
        const Rect part = seen.Part();
        constexpr float kFaint = 0.05f; // alpha that nobody sees
        if (seen.alpha < kFaint || part.width <= 0 || part.height <= 0) return;
        if (HidesAll(seen)) all.clear();
        all.push_back(seen);
    }

    bool HidesAll(const Seen& seen) const {
        constexpr float kDim = 0.45f;  // alpha of what players take for a new layer
        constexpr float kEdge = 0.02f; // of the screen's size
        const Vec2 size = canvas.Owner().rect->Size();
        const auto hides = [&](float x, float y) { return seen.CoverAt({x * size.x, y * size.y}) > kDim; };
        return hides(kEdge, kEdge) && hides(kEdge, 1 - kEdge) && hides(1 - kEdge, kEdge) &&
               hides(1 - kEdge, 1 - kEdge) && hides(0.5f, 0.5f);
    }

    const Canvas& canvas;
    std::vector<Seen>& all;
};

}

std::string ScreenNow() {
    return Concat(Localization::Language(), ", ", Screen::Width(), 'x', Screen::Height());
}

Rect OnScreen(const Canvas& canvas, const Object& object, const Rect& local) {
    const Vec2 low = local.Min(), high = local.Max();
    constexpr float kFar = 1e9f;
    Vec2 min{kFar, kFar}, max{-kFar, -kFar};
    for (Vec2 corner : {low, Vec2{low.x, high.y}, high, Vec2{high.x, low.y}}) { // the object may be turned
        const Vec2 at = canvas.ToScreen(object.ToWorld({corner.x, corner.y, 0})) / canvas.Scale();
        min = {std::min(min.x, at.x), std::min(min.y, at.y)};
        max = {std::max(max.x, at.x), std::max(max.y, at.y)};
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

Rect Common(const Rect& one, const Rect& other) {
    const Vec2 min{std::max(one.x, other.x), std::max(one.y, other.y)};
    const Vec2 max{std::min(one.Max().x, other.Max().x), std::min(one.Max().y, other.Max().y)};
    return {min.x, min.y, std::max(max.x - min.x, 0.f), std::max(max.y - min.y, 0.f)};
}

Rect Seen::Part() const { return Common(place, window); }

// Which part of its sprite a picture shows there, in its own units; nothing beside it.
static std::optional<Vec2> PartOfSprite(const Image& image, const Assets::Sprite& sprite, Vec2 local) {
    // A sprite in nine slices looks everywhere like its middle, but for thin edges.
    if (sprite.slice.left > 0 || sprite.slice.top > 0) return Vec2{0.5f, 0.5f};
    const Rect place = image.GetRect().LocalRect();
    const bool isFitted = image.whole || image.covers;
    const Rect drawn = isFitted ? Fitted(place, sprite.size, image.covers) : place;
    if (!drawn.Contains(local)) return {};
    const Vec2 part = (local - drawn.Min()) / drawn.Size();
    return Vec2{image.flipped ? 1 - part.x : part.x, 1 - part.y};
}

Color Seen::ColorAt(Vec2 point) const {
    constexpr Color kNothing{0, 0, 0, 0};
    if (!image || image->fill <= 0 || !Part().Contains(point)) return kNothing;
    const RectTransform& rect = image->GetRect();
    const Canvas& canvas = *rect.FindCanvas();
    const Vec2 local = image->Owner().ToLocal(canvas.FromScreen(point * canvas.Scale())).XY();
    if (!rect.LocalRect().Contains(local)) return kNothing;
    const Color tint = image->color.WithAlpha(alpha);
    if (image->SpriteName().empty()) return tint;
    const Assets::Sprite& sprite = Assets::FindSprite(image->SpriteName());
    const std::optional<Vec2> part = PartOfSprite(*image, sprite, local);
    return part ? tint * PixelOf(sprite, *part) : kNothing;
}

std::vector<Seen> LookAtScreen() {
    std::vector<Seen> all;
    for (const Canvas* canvas : Canvas::All()) Eye(*canvas, all).LookAtCanvas();
    return all;
}
