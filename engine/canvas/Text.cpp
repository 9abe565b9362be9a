#include "engine/canvas/Text.h"

#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/GlyphPages.h"
#include "engine/canvas/Painter.h"
#include "engine/render/Library.h"
#include "engine/scene/Scene.h"
#include "engine/text/Fonts.h"

namespace engine {

REGISTER_COMPONENT(Text)

std::span<const char* const> NamesOf(TextAlign) {
    static const char* const names[] = {"left", "center", "right"};
    return names;
}
std::span<const char* const> NamesOf(TextAnchor) {
    static const char* const names[] = {"top", "middle", "bottom"};
    return names;
}
std::span<const char* const> NamesOf(TextWrap) {
    static const char* const names[] = {"none", "words", "late"};
    return names;
}

void Text::VisitFields(FieldVisitor& visitor) {
    static const char* const roles[] = {"display", "heavy", "body", "note"};
    std::string font = style.font == Fonts::kLetter ? "letter" : roles[style.font], newText = text,
                newKey = key, newMaterial = material;
    visitor("font", font);
    style.font = Fonts::Find(font);
    visitor("fontSize", style.size);
    visitor("align", style.align);
    visitor("valign", style.anchor);
    visitor("wrap", style.wrap);
    visitor("minScale", style.minScale);
    visitor("maxLines", style.maxLines);
    visitor("ellipsis", style.ellipsis);
    visitor("markup", style.markup);
    visitor("outline", style.outline);
    visitor("shadow", style.shadow);
    visitor("outlineColor", style.outlineColor);
    visitor("letterSpacing", style.letterSpacing);
    visitor("lineSpacing", style.lineSpacing);
    auto [top, bottom] = style.gradient.value_or(std::pair<Color, Color>());
    visitor("gradientTop", top);
    visitor("gradientBottom", bottom);
    style.gradient.reset();
    if (top != Color() || bottom != Color()) style.gradient = {top, bottom};
    Graphic::VisitFields(visitor);
    visitor("material", newMaterial);
    visitor("text", newText);
    visitor("key", newKey);
    if (newMaterial != material) SetMaterial(newMaterial);
    if (newText != text) SetText(newText);
    if (newKey != key) SetKey(newKey);
    SetStyle(style);
}

void Text::OnAttach() {
    Graphic::OnAttach();
    static const Connection languageChanges = FollowLanguage();
}

Connection Text::FollowLanguage() {
    Fonts::SetLanguage(Localization::LanguageCode());
    return Localization::changed.Add([] {
        Fonts::SetLanguage(Localization::LanguageCode());
        for (Scene* scene : Scene::All())
            for (auto& root : scene->Roots())
                for (Text* text : root->AllInChildren<Text>()) text->Localize();
    });
}

void Text::SetText(std::string_view shown) {
    key.clear();
    if (text == shown) return;
    text = shown;
    styled = false;
    GetRect().MarkLayout();
}

void Text::SetKey(std::string_view term) {
    key = term;
    Localize();
}

void Text::SetMaterial(std::string_view term) {
    material = term;
    Localize();
}

void Text::SetStyle(const TextStyle& newStyle) {
    style = newStyle;
    styled = false;
    GetRect().MarkLayout();
}

void Text::Localize() {
    if (!key.empty()) text = Localization::Get(key);
    styled = false;
    GetRect().MarkLayout();
}

namespace {
bool HasChinese(const std::string& text) { // U+4000 to U+9FFF
    return std::ranges::any_of(text, [](char c) { return c >= '\xE4' && c <= '\xE9'; });
}

// On small screens, Chinese characters need a few pixels more than letters, and room between their strokes.
void MakeLegible(TextStyle& style, float scale) {
    constexpr float kLeast = 12, kMostGrowth = 1.25f, kClear = 20; // pixels
    style.size = std::max(style.size, std::min(kLeast / scale, style.size * kMostGrowth));
    style.outline *= std::min(style.size * scale / kClear, 1.f);
}
}

TextLayout& Text::Layout() {
    const Color plain = color.WithAlpha(1);
    const float scale = Canvas::Main().Scale();
    if (!styled || style.color != plain || styledFor != scale) {
        if (std::exchange(styledFor, scale) != scale) GetRect().MarkLayout(); // it may take more room now
        style.color = plain;
        TextStyle complete = style;
        complete.font = style.font == Fonts::kLetter ? Fonts::kBody : Fonts::Own(style.font);
        if (!material.empty())
            ApplyFontMaterial(complete, Localization::Has(material) ? Localization::Get(material) : material);
        if (HasChinese(text)) MakeLegible(complete, scale);
        // Rather two lines or an ellipsis than letters that are hard to read.
        constexpr float kLegible = 24, kBarelyLess = 0.99f;
        if (complete.minScale < 1 && (complete.ellipsis || complete.wrap != TextWrap::None))
            complete.minScale = std::max(complete.minScale, std::min(kLegible / complete.size, kBarelyLess));
        layout.SetStyle(complete);
        styled = true;
    }
    layout.SetText(text);
    layout.SetBox(GetRect().Size());
    return layout;
}

Vec2 Text::Corner() {
    Rect place = GetRect().LocalRect(), bounds;
    if (place.width <= 0 || place.height <= 0) bounds = layout.Bounds();
    if (place.width <= 0) place.x -= bounds.width * float(style.align) / 2;
    if (place.height <= 0) place.y -= bounds.height * (1 - float(style.anchor) / 2);
    return place.Min();
}

Vec2 Text::ToLayout(Vec2 local) {
    Layout();
    return local - Corner();
}

std::optional<TextLink> Text::LinkAt(Vec3 worldPoint) {
    return Layout().LinkAt(ToLayout(Owner().ToLocal(worldPoint).XY()));
}

Rect Text::AreaOfLines() {
    Rect area = Layout().Bounds();
    Vec2 corner = Corner();
    return {corner.x + area.x, corner.y + area.y, area.width, area.height};
}

Rect Text::DrawnArea() {
    Rect lines = AreaOfLines();
    float margin = style.size; // accents, outline and shadow
    return {lines.x - margin, lines.y - margin, lines.width + 2 * margin, lines.height + 2 * margin};
}

float Text::Preferred(int axis) {
    TextLayout& asked = Layout();
    // A little more, lest rounding makes it wrap.
    return axis ? asked.PreferredHeight(GetRect().Size().x) : std::ceil(asked.PreferredWidth() + 0.5f);
}

void Text::Draw(Painter& painter) {
    const std::vector<TextQuad>& quads = Layout().Quads();
    Vec2 corner = Corner();
    Painter own = painter;
    own.alpha *= color.a;
    BatchVertex* vertex = nullptr;
    std::size_t left = 0; // of the quads on this page
    Color lastTop{-1}, lastBottom{-1};
    std::uint32_t top = 0, bottom = 0;
    for (std::size_t i = 0; i < quads.size(); i++) {
        const TextQuad& quad = quads[i];
        if (!left) {
            while (i + left < quads.size() && quads[i + left].page == quad.page) left++;
            vertex = painter.batch.Quads(GlyphPage(quad.page), int(left), BatchVertex::Glyph);
        }
        left--;
        if (quad.top != lastTop) top = own.Pack(lastTop = quad.top);
        if (quad.bottom != lastBottom) bottom = own.Pack(lastBottom = quad.bottom);
        Vec2 a = corner + quad.place.Min(), b = a + quad.place.Size();
        Vec2 uvA = quad.uv.Min(), uvB = quad.uv.Max();
        own.Set(vertex[0], a, {uvA.x, uvB.y}, bottom);
        own.Set(vertex[1], {a.x + quad.slant, b.y}, uvA, top);
        own.Set(vertex[2], {b.x + quad.slant, b.y}, {uvB.x, uvA.y}, top);
        own.Set(vertex[3], {b.x, a.y}, uvB, bottom);
        for (int corner = 0; corner < 4; corner++) vertex[corner].edge = quad.edge;
        vertex += 4;
    }
    for (const TextPicture& picture : layout.Pictures()) {
        const Assets::Sprite& sprite = Assets::FindSprite(picture.name);
        const Rect& place = picture.place;
        own.Quad(SharedPicture(sprite.image).get(),
                 {corner.x + place.x, corner.y + place.y, place.width, place.height}, sprite.uv, {});
    }
}

REGISTER_COMPONENT(TextLinks)

void TextLinks::OnAwake() { Owner().Need<Text>().touchable = true; }

void TextLinks::OnClick(const CanvasTouch& touch) {
    if (auto link = Owner().Need<Text>().LinkAt(touch.place)) clicked.Raise(*link);
}

}
