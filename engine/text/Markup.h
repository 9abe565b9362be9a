// Rich text: <color=#RRGGBB>, <color=name>, <size=40>, <size=80%>, <b>, <i>, <link=id> with their ends, and
// <sprite=name>. Anything else in angle brackets is text.
#pragma once
#include "engine/text/TextStyle.h"

#include <optional>
#include <string>
#include <vector>

namespace engine {

// A part of a text that looks the same throughout.
struct TextSpan {
    std::uint32_t begin = 0; // UTF-16 index; it ends where the next one begins
    FontId font = Fonts::kBody;
    float size = 30;
    bool slanted = false;
    std::optional<Color> color; // in place of the style's
    int link = -1, sprite = -1; // places in RichText; -1: it is none
    bool operator==(const TextSpan&) const = default;
};

struct RichText {
    std::u16string text;         // as shown; a picture is one U+FFFC
    std::vector<TextSpan> spans; // at least one, the first at 0
    std::vector<std::string> links, sprites;

    std::size_t EndOf(std::size_t span) const {
        return span + 1 < spans.size() ? spans[span + 1].begin : text.size();
    }
    std::u16string_view TextOf(std::size_t span) const {
        return std::u16string_view(text).substr(spans[span].begin, EndOf(span) - spans[span].begin);
    }
};

// Without `style.markup`, all of it is text.
RichText ParseMarkup(std::string_view text, const TextStyle& style);

// For what players wrote, to go into a text with markup: their angle brackets stay text.
std::string EscapeMarkup(std::string_view text);
// Takes all markup from a text but its links, which get one colour ("#4a2fc4").
std::string OnlyLinks(std::string_view text, std::string_view color);

}
