// The part of TextLayout that input fields and links need: where letters stand, and which one is at a point.
#include "engine/base/Text.h"
#include "engine/text/TextLayout.h"

namespace engine {

// The one at this height, or the nearest. Update(Stage::Lines) always leaves one.
const TextLayout::PlacedLine& TextLayout::LineAt(float y) const {
    // Lines go from top to bottom while y grows upwards, so the first whose lower edge isn't above
    // the point is the one. A point above the text gets the first line, one below it the last.
    for (const PlacedLine& line : lines)
        if (y >= Bottom(line)) return line;
    return lines.back();
}

// From left to right.
std::vector<TextLayout::Cell> TextLayout::Cells(const PlacedLine& line) const {
    std::vector<Cell> cells;
    for (const Placed& place : std::span(placed).subspan(line.first, line.count)) {
        const ShapedGlyph& glyph = shaped.glyphs[place.glyph];
        if (shaped.IsOfEllipsis(glyph)) continue;
        const float right = place.x + glyph.advance * scale;
        // Glyphs of one cluster stand side by side, so comparing with the last cell is enough to
        // join them.
        if (!cells.empty() && cells.back().begin == glyph.cluster) {
            cells.back().right = right;
            continue;
        }
        // Takes in the letters that have no advance of their own, such as an accent behind its
        // letter, but goes no further than the line.
        std::size_t end = glyph.cluster + 1;
        while (end < line.line.end && shaped.ContinuesCluster(end)) end++;
        cells.push_back({glyph.cluster, end, place.x, right, shaped.runs[place.run].RightToLeft()});
    }
    return cells;
}

std::optional<TextLink> TextLayout::LinkAt(Vec2 point) {
    Update(Stage::Lines);
    if (shaped.rich.links.empty()) return std::nullopt;
    const PlacedLine& line = LineAt(point.y);
    // LineAt gives the nearest line even for a point outside the text, where no link must answer.
    if (point.y < Bottom(line) || point.y > Top(line)) return std::nullopt;
    for (const Cell& cell : Cells(line)) {
        const int link = SpanAt(cell.begin).link;
        // The right edge is left out, so that a point between two neighbours belongs to one of
        // them.
        if (link < 0 || point.x < cell.left || point.x >= cell.right) continue;
        std::u16string shown; // it may have several parts, such as a bold one
        for (std::size_t i = 0; i < shaped.rich.spans.size(); i++)
            if (shaped.rich.spans[i].link == link) shown += shaped.rich.TextOf(i);
        return TextLink{shaped.rich.links[std::size_t(link)], ToUtf8(shown)};
    }
    return std::nullopt;
}

std::size_t TextLayout::Length() { return Update(Stage::Shape).shaped.rich.text.size(); }

TextLayout::Caret TextLayout::CaretAt(std::size_t index) {
    Update(Stage::Lines);
    // Finds the first line that begins behind the index, so the one before it holds the letter.
    // Where a line wraps, the index is the next line's beginning and the caret goes there.
    const auto next =
        std::ranges::upper_bound(lines, index, {}, [](const PlacedLine& line) { return line.line.begin; });
    const PlacedLine& line = *std::prev(next); // the first one begins at 0
    // Stays so for a line without cells, such as an empty one.
    float x = line.x;
    for (const Cell& cell : Cells(line)) {
        if (cell.begin <= index && index < cell.end) {
            x = cell.Leading();
            break;
        }
        // With "ab" and index 2 no cell holds the index, but that of b ends there, so the caret
        // takes its trailing edge. An index past the line's end is treated as that end.
        if (cell.end == std::min(index, line.line.end)) x = cell.Trailing(); // behind the last letter
    }
    return {{x, Bottom(line)}, Top(line) - Bottom(line)};
}

std::size_t TextLayout::IndexAt(Vec2 point) {
    Update(Stage::Lines);
    const PlacedLine& line = LineAt(point.y);
    std::size_t nearest = line.line.begin;
    float distance = kUnlimited;
    auto offer = [&](std::size_t index, float x) {
        // Of two places equally far away, the one offered first stays.
        if (std::abs(point.x - x) >= distance) return;
        distance = std::abs(point.x - x);
        nearest = index;
    };
    for (const Cell& cell : Cells(line)) {
        offer(cell.begin, cell.Leading());
        // The end of a wrapped line is the beginning of the next one.
        if (!line.line.wrapped || cell.end < line.line.end) offer(cell.end, cell.Trailing());
    }
    return nearest;
}

std::size_t TextLayout::NextIndex(std::size_t index) {
    const std::size_t length = Length(); // updates `shaped`
    if (index >= length) return length;
    // If e and its accent are letters 0 and 1, the second has a negative advance, and the step
    // from 0 leads to 2.
    index++;
    while (index < length && shaped.ContinuesCluster(index)) index++;
    return index;
}

std::size_t TextLayout::PreviousIndex(std::size_t index) {
    // Update must have run before ContinuesCluster reads the advances, and an index beyond the end
    // is first brought back to it.
    index = std::min(index, Length()); // updates `shaped`
    if (index == 0) return 0;
    index--;
    while (index > 0 && shaped.ContinuesCluster(index)) index--;
    return index;
}

std::vector<Rect> TextLayout::Selection(std::size_t begin, std::size_t end) {
    Update(Stage::Lines);
    std::vector<Rect> areas;
    for (const PlacedLine& line : lines) {
        // Where directions mix, letters that follow each other in the text may stand apart in the
        // line. Cells go from left to right, so each unbroken stretch gets one area, and a cell
        // outside the selection ends it.
        bool joined = false;
        for (const Cell& cell : Cells(line)) {
            if (cell.begin < begin || cell.begin >= end) {
                joined = false;
                continue;
            }
            // Set from the right edge instead of adding widths, so the area covers its cells
            // without gaps.
            if (joined)
                areas.back().width = cell.right - areas.back().x;
            else
                areas.push_back({cell.left, Bottom(line), cell.right - cell.left, Top(line) - Bottom(line)});
            joined = true;
        }
    }
    return areas;
}

}
