// The tweens of engine/tween/Tween.h that move parts of a canvas.
#include "engine/base/Text.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/tween/Tween.h"

#include <random>

namespace engine {

namespace {

// A tween moves one property: it reads and writes it as a Vec4, of which smaller ones use the first numbers.
Vec4 Pack(Vec2 v) { return {v.x, v.y, 0, 0}; }
Vec4 Pack(const Color& c) { return {c.r, c.g, c.b, c.a}; }

template <class T> T& As(Entity& entity) { return static_cast<T&>(entity); }

constexpr TweenProperty kColor{
    [](Entity& e) { return Pack(As<Graphic>(e).color); },
    [](Entity& e, const Vec4& v) { As<Graphic>(e).color = {v.x, v.y, v.z, v.w}; },
};

}

constinit const TweenProperty Tween::kAnchoredPosition{
    [](Entity& e) { return Pack(As<RectTransform>(e).AnchoredPosition()); },
    [](Entity& e, const Vec4& v) { As<RectTransform>(e).SetAnchoredPosition({v.x, v.y}); }};
constinit const TweenProperty Tween::kSizeDelta{
    [](Entity& e) { return Pack(As<RectTransform>(e).SizeDelta()); },
    [](Entity& e, const Vec4& v) { As<RectTransform>(e).SetSizeDelta({v.x, v.y}); }};
constinit const TweenProperty Tween::kGroupAlpha{
    [](Entity& e) { return Vec4{As<CanvasGroup>(e).alpha}; },
    [](Entity& e, const Vec4& v) { As<CanvasGroup>(e).alpha = v.x; }};

Tween Tween::Anchored(RectTransform& target, Vec2 to, float seconds) {
    return Of(target, kAnchoredPosition, Pack(to), seconds);
}

Tween Tween::Size(RectTransform& target, Vec2 to, float seconds) {
    return Of(target, kSizeDelta, Pack(to), seconds);
}

Tween Tween::Fade(Graphic& target, float alpha, float seconds) {
    return Of(target, kColor, {kKeep, kKeep, kKeep, alpha}, seconds);
}

Tween Tween::Tint(Graphic& target, const Color& to, float seconds) {
    return Of(target, kColor, Pack(to), seconds);
}

Tween Tween::Fade(CanvasGroup& target, float alpha, float seconds) {
    return Of(target, kGroupAlpha, {alpha}, seconds);
}

Tween Tween::Fill(Image& target, float to, float seconds) {
    static constexpr TweenProperty fill{[](Entity& e) { return Vec4{As<Image>(e).fill}; },
                                        [](Entity& e, const Vec4& v) { As<Image>(e).fill = v.x; }};
    return Of(target, fill, {to}, seconds);
}

Tween Tween::Slide(Slider& target, float value, float seconds) {
    static constexpr TweenProperty slide{[](Entity& e) { return Vec4{As<Slider>(e).Value()}; },
                                         [](Entity& e, const Vec4& v) { As<Slider>(e).Set(v.x); }};
    return Of(target, slide, {value}, seconds);
}

Tween Tween::Scroll(ScrollView& target, Vec2 position, float seconds) {
    static constexpr TweenProperty scroll{
        [](Entity& e) { return Pack(As<ScrollView>(e).Position()); },
        [](Entity& e, const Vec4& v) { As<ScrollView>(e).SetPosition({v.x, v.y}); }};
    return Of(target, scroll, Pack(position), seconds);
}

// The text up to a part of its length, and random digits in place of what follows, but for markup and blanks.
// For numbers: characters of two UTF-16 units would be cut.
static std::u16string Scrambled(std::u16string text, float part) {
    static std::minstd_rand random;
    const auto reached = std::size_t(std::lround(part * float(text.size())));
    bool isMarkup = false;
    for (std::size_t i = 0; i < text.size(); i++) {
        if (text[i] == u'<') isMarkup = true;
        if (i >= reached && !isMarkup && text[i] > u' ') text[i] = char16_t(u'0' + random() % 10);
        if (text[i] == u'>') isMarkup = false;
    }
    return text;
}

Tween Tween::Scramble(Text& target, std::string to, float seconds) {
    // A tween ends with its target.
    return Number(target, 0, 1, seconds,
                  [&target, to = ToUtf16(to)](float part) { target.SetText(ToUtf8(Scrambled(to, part))); });
}

}
