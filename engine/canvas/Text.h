// A text, given by its localisation key or literally. If it doesn't fit its rectangle, it shrinks to 75 %,
// then wraps, and then shrinks to half its size. On an axis without a size, the text is aligned to the anchor
// of its rectangle.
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

    const TextStyle& Style() const { return style; } // its colour is that of the graphic
    void SetStyle(const TextStyle& newStyle);
    TextLayout& Layout();      // as it is drawn
    Vec2 ToLayout(Vec2 local); // from the object's own units to the layout's
    Rect AreaOfLines();        // where they stand, in its own units
    std::optional<TextLink> LinkAt(Vec3 worldPoint);

    COMPONENT_FIELDS()
    void OnAttach() override;
    void Draw(Painter& painter) override;
    Rect DrawnArea() override;
    float Preferred(int axis) override;

private:
    static Connection FollowLanguage();
    void Localize();
    Vec2 Corner(); // of the layout's box

    std::string text, key, material;
    TextStyle style{
        .align = TextAlign::Center, .anchor = TextAnchor::Middle, .wrap = TextWrap::Late, .minScale = 0.75f};
    TextLayout layout;
    bool styled = false; // the layout has the current style
    float styledFor = 0; // the canvas's scale then
};

// Beside a text: its links can be touched.
class TextLinks final : public TouchTarget {
public:
    Event<const TextLink&> clicked;
    void OnAwake() override;
    void OnClick(const CanvasTouch& touch) override;
};

}
