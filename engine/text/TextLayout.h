// One text in its box: its lines, the glyphs to draw, links, and the caret of input fields. It works when it
// is asked, and only on what has changed. Places are canvas units from the box's lower left corner, y up.
#pragma once
#include "engine/text/Lines.h"

namespace engine {

namespace Glyphs {
struct Glyph;
}

// A glyph of GlyphAtlas. To be drawn in order: shadows and outlines come before the letters.
struct TextQuad {
    Rect place;
    float slant = 0; // the upper edge lies this far to the right
    Rect uv;         // 0..1, its origin at the top left as in textures
    Color top, bottom;
    std::int8_t edge = 0; // as in BatchVertex
    std::uint8_t page = 0;
};

struct TextPicture {
    std::string name;
    Rect place;
};

struct TextLink {
    std::string id, text; // as shown
};

class TextLayout {
public:
    void SetText(std::string_view text);
    void SetStyle(const TextStyle& style);
    void SetBox(Vec2 size); // zero: no limit in that direction

    // For layout groups. Zero: no limit.
    float PreferredWidth(); // without wrapping
    float PreferredHeight(float width = 0);

    Rect Bounds(); // around the lines
    int LineCount();
    float Scale();                        // below 1 when the text had to shrink
    bool IsTruncated();                   // something was left out
    const std::vector<TextQuad>& Quads(); // grows while glyphs are still being made
    const std::vector<TextPicture>& Pictures();

    std::optional<TextLink> LinkAt(Vec2 point);

    // ---- for input fields: defined in TextCaret.cpp, like LinkAt
    // Indices count UTF-16 units of the text as shown.
    struct Caret {
        Vec2 bottom;
        float height;
    };
    std::size_t Length();
    Caret CaretAt(std::size_t index);
    std::size_t IndexAt(Vec2 point);          // the nearest place for a caret
    std::size_t NextIndex(std::size_t index); // over one letter, however it is written
    std::size_t PreviousIndex(std::size_t index);
    std::vector<Rect> Selection(std::size_t begin, std::size_t end);

private:
    enum class Stage : std::uint8_t { Shape, Lines, Quads, Done }; // of the work, in this order
    struct Placed {
        std::uint32_t glyph, run; // in `shaped`
        float x;
    };
    struct PlacedLine {
        TextLine line;
        std::uint32_t first, count; // in `placed`, from left to right
        float x, baseline;
    };
    // Where the letters of one cluster stand.
    struct Cell {
        std::size_t begin, end;
        float left, right;
        bool rightToLeft;
        float Leading() const { return rightToLeft ? right : left; }
        float Trailing() const { return rightToLeft ? left : right; }
    };

    void DoAgainFrom(Stage stage) { next = std::min(next, stage); }
    const TextLayout& Update(Stage upTo);
    void Place(const std::vector<TextLine>& lines);
    void PlaceGlyphs(PlacedLine& line, bool isFromRight);
    void MakeQuads();
    struct Layer {
        float outline = 0;            // how far beyond the letters
        float down = 0;               // how far below them
        const Color* color = nullptr; // null: the text's own colours
    };
    void AddLayer(const Layer& layer);
    void AddPicture(const Placed& place, const PlacedLine& line);
    TextQuad MakeQuad(const Placed& place, const PlacedLine& line, const Glyphs::Glyph& glyph,
                      const Layer& layer) const;
    const TextSpan& SpanAt(std::size_t index) const;
    float Top(const PlacedLine& line) const { return line.baseline + line.line.ascent * scale; }
    float Bottom(const PlacedLine& line) const { return line.baseline - line.line.descent * scale; }
    const PlacedLine& LineAt(float y) const;
    std::vector<Cell> Cells(const PlacedLine& line) const;

    std::string text;
    TextStyle style;
    Vec2 box;
    Stage next = Stage::Shape; // to be done
    int fontsRevision = 0, glyphsRevision = 0;
    bool isWaiting = false; // for glyphs

    ShapedText shaped;
    std::vector<PlacedLine> lines; // at least one, after Place
    std::vector<Placed> placed;    // glyphs, line by line
    Rect bounds;
    float scale = 1;
    bool truncated = false;
    std::vector<TextQuad> quads;
    std::vector<TextPicture> pictures;
};

}
