// Shows a text, given by its localisation key or literally. If it doesn't fit its rectangle, it first shrinks
// to three quarters of its size, then wraps, and then shrinks to half of it. A rectangle without a width or
// height is only a place: the text takes as much as it needs, and is aligned to that.
#pragma once
#include "engine/canvas/Graphic.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/text/TextLayout.h"

namespace engine {

std::span<const char* const> NamesOf(TextAlign);
std::span<const char* const> NamesOf(TextAnchor);
std::span<const char* const> NamesOf(TextWrap);

class Text final : public Graphic {
public:
    const std::string& Shown() const { return text; }
    void SetText(std::string_view shown); // literally, the same in every language
    void SetKey(std::string_view term);
    // By localisation key, as languages may need different ones. Gives outline and shadow to a plain style.
    void SetMaterial(std::string_view term);

    const TextStyle& Style() const { return style; } // but for the colour, which is that of the graphic
    void SetStyle(const TextStyle& newStyle);
    TextLayout& Layout(); // with the text, style and size that it has now
    Vec2 LayoutCorner();  // where the layout's places count from, in the object's units; calls Layout
    Rect AreaOfLines();   // in the object's units
    std::optional<TextLink> LinkAt(Vec3 worldPoint);

    COMPONENT_FIELDS()
    void OnAttach() override;
    void Draw(Painter& painter) override;
    Rect DrawnArea() override;
    float Preferred(int axis) override;

private:
    static Connection FollowLanguage();
    void VisitStyle(FieldVisitor& visitor);
    void Localize();
    void Restyle(); // the layout needs the style anew
    TextStyle StyleForScreen(float scale) const;
    void DrawLetters(const Painter& painter, Vec2 corner);
    void DrawPictures(const Painter& painter, Vec2 corner);

    std::string text, key, material;
    TextStyle style{
        .align = TextAlign::Center, .anchor = TextAnchor::Middle, .wrap = TextWrap::Late, .minScale = 0.75f};
    TextLayout layout;
    bool isLayoutStyled = false; // the layout has the current style
    float scaleOfLayout = 0;     // the canvas's, when it got that
};

// Add it to the object of a text whose links can be touched.
class TextLinks final : public TouchTarget {
public:
    Event<const TextLink&> clicked;
    void OnAwake() override;
    void OnClick(const CanvasTouch& touch) override;
};

}
