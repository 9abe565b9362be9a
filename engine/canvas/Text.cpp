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

static constexpr const char* kAlignNames[] = {"left", "center", "right"};
static_assert(std::size(kAlignNames) == std::size_t(TextAlign::Right) + 1);
std::span<const char* const> NamesOf(TextAlign) { return kAlignNames; }
static constexpr const char* kAnchorNamesOfText[] = {"top", "middle", "bottom"};
static_assert(std::size(kAnchorNamesOfText) == std::size_t(TextAnchor::Bottom) + 1);
std::span<const char* const> NamesOf(TextAnchor) { return kAnchorNamesOfText; }
static constexpr const char* kWrapNames[] = {"none", "words", "late"};
static_assert(std::size(kWrapNames) == std::size_t(TextWrap::Late) + 1);
std::span<const char* const> NamesOf(TextWrap) { return kWrapNames; }

// ---- fields of layouts

void Text::VisitFields(FieldVisitor& visitor) {
    VisitStyle(visitor);
    Graphic::VisitFields(visitor);
    std::string newMaterial = material, newText = text, newKey = key;
    visitor("material", newMaterial);
    visitor("text", newText);
    visitor("key", newKey);
    if (newMaterial != material) SetMaterial(newMaterial);
    if (newText != text) SetText(newText);
    if (newKey != key) SetKey(newKey); // also the one that SetText has removed: a key wins over a text
    Restyle();
}

void Text::VisitStyle(FieldVisitor& visitor) {
    static constexpr const char* roles[] = {"display", "heavy", "body", "note"}; // in the order of Fonts.h
    static_assert(std::size(roles) == Fonts::kNote + 1);
    std::string font = style.font == Fonts::kLetter ? "letter" : roles[style.font];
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
}

// ---- what it says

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
    Restyle(); // Chinese has one of its own
}

void Text::SetKey(std::string_view term) {
    key = term;
    Localize();
}

void Text::SetMaterial(std::string_view term) {
    material = term;
    Restyle();
}

void Text::SetStyle(const TextStyle& newStyle) {
    style = newStyle;
    Restyle();
}

void Text::Localize() {
    if (!key.empty()) text = Localization::Get(key);
    Restyle();
}

void Text::Restyle() {
    isLayoutStyled = false;
    GetRect().MarkLayout();
}

// ---- its layout

namespace {
bool HasChinese(const std::string& text) { // U+4000 to U+9FFF, by the first byte of each character
    return std::ranges::any_of(text, [](char c) { return c >= '\xE4' && c <= '\xE9'; });
}

// On small screens, Chinese characters need a few pixels more than letters, and room between their strokes.
void MakeLegible(TextStyle& style, float scale) {
    constexpr float kLeastPixels = 12, kMostGrowth = 1.25f, kPixelsWithFullOutline = 20;
    style.size = std::max(style.size, std::min(kLeastPixels / scale, style.size * kMostGrowth));
    style.outline *= std::min(style.size * scale / kPixelsWithFullOutline, 1.f);
}
}

TextLayout& Text::Layout() {
    const Color plain = color.WithAlpha(1); // Draw adds the alpha
    const float scale = Canvas::Main().Scale();
    const bool hasScaleChanged = scaleOfLayout != scale;
    if (!isLayoutStyled || style.color != plain || hasScaleChanged) {
        scaleOfLayout = scale;
        if (hasScaleChanged)
            GetRect().MarkLayout(); // it may take more room now, unless groups ask just for that
        style.color = plain;
        layout.SetStyle(StyleForScreen(scale));
        isLayoutStyled = true;
    }
    layout.SetText(text);
    layout.SetBox(GetRect().Size());
    return layout;
}

TextStyle Text::StyleForScreen(float scale) const {
    TextStyle complete = style;
    complete.font = style.font == Fonts::kLetter ? Fonts::kBody : Fonts::Own(style.font);
    if (!material.empty())
        ApplyFontMaterial(complete, Localization::Has(material) ? Localization::Get(material) : material);
    if (HasChinese(text)) MakeLegible(complete, scale);
    const bool mayWrapOrEnd = complete.ellipsis || complete.wrap != TextWrap::None;
    if (complete.minScale < 1 && mayWrapOrEnd) {
        // Rather two lines or an ellipsis than letters that are hard to read.
        constexpr float kLegibleSize = 24, kBarelyLess = 0.99f;
        complete.minScale = std::max(complete.minScale, std::min(kLegibleSize / complete.size, kBarelyLess));
    }
    return complete;
}

Vec2 Text::LayoutCorner() {
    Layout();
    const Rect place = GetRect().LocalRect();
    Vec2 corner = place.Min();
    if (place.width > 0 && place.height > 0) return corner;
    const Rect bounds = layout.Bounds();
    // How much of the text lies on the left of its place, and how much below: 0, a half or 1.
    const float partOnLeft = float(style.align) / 2;
    const float partBelow = 1 - float(style.anchor) / 2;
    if (place.width <= 0) corner.x -= bounds.width * partOnLeft;
    if (place.height <= 0) corner.y -= bounds.height * partBelow;
    return corner;
}

std::optional<TextLink> Text::LinkAt(Vec3 worldPoint) {
    return Layout().LinkAt(Owner().ToLocal(worldPoint).XY() - LayoutCorner());
}

Rect Text::AreaOfLines() {
    const Vec2 corner = LayoutCorner();
    const Rect area = layout.Bounds();
    return {corner.x + area.x, corner.y + area.y, area.width, area.height};
}

Rect Text::DrawnArea() {
    const Rect lines = AreaOfLines();
    const float margin = style.size; // for accents, outline and shadow
    return {lines.x - margin, lines.y - margin, lines.width + 2 * margin, lines.height + 2 * margin};
}

float Text::Preferred(int axis) {
    TextLayout& asked = Layout();
    // A little more, lest rounding makes it wrap.
    return axis ? asked.PreferredHeight(GetRect().Size().x) : std::ceil(asked.PreferredWidth() + 0.5f);
}

// ---- drawing

void Text::Draw(Painter& painter) {
    const Vec2 corner = LayoutCorner();
    Painter own = painter;
    own.alpha *= color.a;
    DrawLetters(own, corner);
    DrawPictures(own, corner);
}

void Text::DrawLetters(const Painter& painter, Vec2 corner) {
    const std::vector<TextQuad>& quads = layout.Quads();
    Color lastTop{-1}, lastBottom{-1}; // most letters have the colours of the one before
    std::uint32_t top = 0, bottom = 0;
    for (std::size_t i = 0; i < quads.size();) {
        std::size_t pageEnd = i; // behind the letters in a row that are on the same page
        while (pageEnd < quads.size() && quads[pageEnd].page == quads[i].page) pageEnd++;
        BatchVertex* vertex =
            painter.batch.Quads(&GlyphPage(quads[i].page), int(pageEnd - i), BatchVertex::Glyph);
        for (; i < pageEnd; i++) {
            const TextQuad& quad = quads[i];
            if (quad.top != lastTop) top = painter.Pack(quad.top);
            if (quad.bottom != lastBottom) bottom = painter.Pack(quad.bottom);
            lastTop = quad.top;
            lastBottom = quad.bottom;
            const Vec2 a = corner + quad.place.Min(), b = a + quad.place.Size();
            const Vec2 uvA = quad.uv.Min(), uvB = quad.uv.Max();
            painter.Set(vertex[0], a, {uvA.x, uvB.y}, bottom);
            painter.Set(vertex[1], {a.x + quad.slant, b.y}, uvA, top);
            painter.Set(vertex[2], {b.x + quad.slant, b.y}, {uvB.x, uvA.y}, top);
            painter.Set(vertex[3], {b.x, a.y}, uvB, bottom);
            for (int n = 0; n < 4; n++) vertex[n].edge = quad.edge;
            vertex += 4;
        }
    }
}

void Text::DrawPictures(const Painter& painter, Vec2 corner) {
    for (const TextPicture& picture : layout.Pictures()) {
        const Assets::Sprite& sprite = Assets::FindSprite(picture.name);
        const Rect& place = picture.place;
        painter.Quad(SharedPicture(sprite.image).get(), // the library keeps it during the frame
                     {corner.x + place.x, corner.y + place.y, place.width, place.height}, sprite.uv, {});
    }
}

// ---- links

REGISTER_COMPONENT(TextLinks)

void TextLinks::OnAwake() { Owner().Need<Text>().touchable = true; }

void TextLinks::OnClick(const CanvasTouch& touch) {
    if (auto link = Owner().Need<Text>().LinkAt(touch.place)) clicked.Raise(*link);
}

}
