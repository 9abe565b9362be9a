/*
 * Turns text with markup into one UTF-16 string and a list of spans that say how each stretch of
 * it looks. The parser goes through the brackets from left to right and keeps a stack of open
 * tags; its top holds the look of whatever text comes next. Opening or closing a tag and placing a
 * picture begin a new span at the present end of the text, so text has to be appended before the
 * tag behind it is taken. The two functions at the end write markup again from plain or parsed
 * text.
 */
#include "engine/text/Markup.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace engine {
namespace {

std::optional<Color> FindColor(std::string_view text) {
    static constexpr std::pair<std::string_view, Color> kNames[] = {
        {"white", {1, 1, 1}},      {"black", {0, 0, 0}},
        {"red", {1, 0, 0}},        {"green", {0, 1, 0}},
        {"blue", {0, 0, 1}},       {"yellow", {1, 1, 0}},
        {"orange", {1, 0.5f, 0}},  {"purple", {0.63f, 0.13f, 0.94f}},
        {"cyan", {0, 1, 1}},       {"grey", {.5f, .5f, .5f}},
        {"gray", {.5f, .5f, .5f}},
    };
    // Names match only as written here: "Red" isn't found and goes on to ParseColor.
    for (const auto& [name, color] : kNames)
        if (name == text) return color;
    return ParseColor(text);
}

struct MarkupTag {
    std::string_view name, value;
    bool hasValue = false;
};

// Of "size=40", what stands in the angle brackets.
MarkupTag ParseTag(std::string_view text) {
    const std::size_t equals = text.find('=');
    // `hasValue` stays false here, which sets "b" apart from "b=": the latter has an empty value,
    // and Change refuses it.
    if (equals == text.npos) return {text};
    std::string_view value = text.substr(equals + 1);
    // A lone quote is both front and back; without the test for two, size() - 2 would wrap around.
    if (value.size() >= 2 && value.front() == '"' && value.back() == '"')
        value = value.substr(1, value.size() - 2);
    return {text.substr(0, equals), value, true};
}

// Tags that have an end; see Change.
constexpr std::string_view kPairedTags[] = {"color", "size", "b", "i", "link"};
bool IsPaired(std::string_view name) { return std::ranges::count(kPairedTags, name) > 0; }

class MarkupParser {
public:
    explicit MarkupParser(const TextStyle& style) : maySeal(Fonts::IsOwn(style.font)) {
        // The empty name matches no paired tag and Close stops above place 0, so open.back()
        // exists throughout.
        open.push_back({"", {0, style.font, style.size}});
    }

    RichText Parse(std::string_view text) {
        rich.spans.push_back(open.back().span);
        while (!text.empty()) {
            // Stopping at either bracket lets a stray '<' stand before a real tag. In "1 < 2
            // <b>x", `start` is 2 and `end` is 6, another '<', so the first one becomes text and
            // the search goes on with " 2 <b>x".
            const std::size_t start = text.find('<'), end = text.find_first_of("<>", start + 1);
            if (start == text.npos || end == text.npos) break;
            rich.text += ToUtf16(text.substr(0, start));
            const bool isTag = text[end] == '>' && TakeTag(text.substr(start + 1, end - start - 1));
            if (!isTag) rich.text += u'<';
            text.remove_prefix(isTag ? end + 1 : start + 1);
        }
        rich.text += ToUtf16(text);
        // Moves the result out, so a parser is good for one text.
        return std::move(rich);
    }

private:
    struct OpenTag {
        // A view into the parsed string, which has to outlive the stack.
        std::string_view name;
        TextSpan span; // how text looks within it
    };

    // False: it isn't a tag, but text.
    bool TakeTag(std::string_view text) { return text.starts_with('/') ? Close(text.substr(1)) : Open(text); }

    bool Open(std::string_view text) {
        constexpr std::size_t kDeepest = 32;
        // The entry for the whole text counts too: with 32 tags open the size is 33, and a further
        // one, even a sprite, stays text.
        if (open.size() > kDeepest) return false;
        const MarkupTag tag = ParseTag(text);
        if (tag.name == "sprite") return AddPicture(tag.value);
        // A copy of the look around the tag. Change alters one property of it, so the others are
        // inherited, and if it refuses, the copy is simply dropped.
        TextSpan span = open.back().span;
        if (!IsPaired(tag.name) || !Change(span, tag)) return false;
        open.push_back({tag.name, span});
        Begin(span);
        return true;
    }

    bool Change(TextSpan& span, const MarkupTag& tag) {
        if (tag.name == "color") {
            const std::optional<Color> color = FindColor(tag.value);
            if (color) span.color = color;
            return color.has_value();
        }
        if (tag.name == "size") {
            const bool isPercent = tag.value.ends_with('%');
            const std::string_view digits = tag.value.substr(0, tag.value.size() - (isPercent ? 1 : 0));
            const std::optional<float> size = ParseNumber<float>(digits);
            constexpr float kLeast = 0.001f, kMost = 1000;
            // Put this way round, the condition also turns away NaN, for which both comparisons
            // are false.
            if (!size || !(*size > 0 && *size <= kMost)) return false;
            // Within size 40, "80%" gives 32, and "50%" inside that gives 16.
            const float wanted = isPercent ? span.size * *size / 100 : *size;
            span.size = std::clamp(wanted, kLeast, kMost); // percentages within others multiply
            return true;
        }
        if (tag.name == "link") { // also without a target: servers' letters may have such
            // The number is taken before the link is added, so it is the link's place. A link
            // inside another replaces it for its own text, as a span holds one.
            span.link = int(rich.links.size());
            rich.links.emplace_back(tag.value);
            return true;
        }
        if (tag.name == "b" && !tag.hasValue) {
            span.font = Fonts::Heavy(span.font);
            return true;
        }
        if (tag.name == "i" && !tag.hasValue) {
            span.slanted = true;
            return true;
        }
        return false;
    }

    bool AddPicture(std::string_view name) {
        if (name.empty() || (!maySeal && Assets::IsSeal(name))) return false;
        TextSpan span = open.back().span;
        span.sprite = int(rich.sprites.size());
        rich.sprites.emplace_back(name);
        // The picture's single character gets a span to itself; the second Begin goes back to the
        // look around it.
        Begin(span);
        rich.text += u'\ufffc';
        Begin(open.back().span);
        return true;
    }

    // Closes the innermost tag of that name, and what was left open inside it. An end alone is dropped.
    bool Close(std::string_view name) {
        if (!IsPaired(name)) return false;
        for (std::size_t i = open.size() - 1; i > 0; i--) {
            if (open[i].name != name) continue;
            // In "<b><i>x</b>y", "b" is found at 1 and only the whole text's entry is left, so y
            // is neither bold nor slanted. A later "</i>" then finds nothing to close.
            open.resize(i);
            Begin(open.back().span);
            break;
        }
        return true;
    }

    // From here on, the text looks like this.
    void Begin(TextSpan span) {
        span.begin = std::uint32_t(rich.text.size());
        // Tags that follow each other without text between them share one beginning, and the last
        // look wins. So the beginnings strictly rise, as a binary search over them needs; just the
        // last span may be empty, as after "<b>x</b>".
        if (rich.spans.back().begin == span.begin)
            rich.spans.back() = span;
        else
            rich.spans.push_back(span);
    }

    RichText rich;
    std::vector<OpenTag> open; // the first one stands for the whole text
    const bool maySeal;        // not a server's words, whose font isn't Own: they could pass for the makers'
};

}

RichText ParseMarkup(std::string_view text, const TextStyle& style) {
    if (style.markup && text.find('<') != text.npos) return MarkupParser(style).Parse(text);
    RichText plain;
    plain.text = ToUtf16(text);
    plain.spans.push_back({0, style.font, style.size});
    return plain;
}

std::string EscapeMarkup(std::string_view text) {
    constexpr const char* kWordJoiner = "\u2060"; // takes no room
    // With the joiner behind the bracket, "<b>" has a name that is no longer "b", so the parser
    // leaves it as text.
    return ReplaceAll(text, "<", Concat('<', kWordJoiner));
}

std::string OnlyLinks(std::string_view text, std::string_view color) {
    const RichText rich = ParseMarkup(text, {});
    std::string plain;
    int openLink = -1;
    const auto goOnWith = [&](int link) {
        if (link == openLink) return;
        if (openLink >= 0) plain += "</color></link>";
        if (link >= 0) plain += Concat("<link=", rich.links[std::size_t(link)], "><color=", color, '>');
        openLink = link;
    };
    for (std::size_t i = 0; i < rich.spans.size(); i++) {
        // Skipped before goOnWith, so that a picture inside a link doesn't cut the link in two.
        if (rich.spans[i].sprite >= 0) continue;
        goOnWith(rich.spans[i].link);
        // A '<' that was text in the source is a bare one again after parsing, and would otherwise
        // be read as the start of a tag.
        plain += EscapeMarkup(ToUtf8(rich.TextOf(i)));
    }
    goOnWith(-1);
    return plain;
}

}
