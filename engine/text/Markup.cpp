#include "engine/text/Markup.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/text/Fonts.h"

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
    for (const auto& [name, color] : kNames)
        if (name == text) return color;
    return ParseColor(text);
}

class MarkupParser {
public:
    MarkupParser(const TextStyle& style) : isLetter(!Fonts::IsOwn(style.font)) {
        open.push_back({"", {0, style.font, style.size}});
    }

    RichText Parse(std::string_view text) {
        rich.spans.push_back(open.back().span);
        while (!text.empty()) {
            const std::size_t start = text.find('<'), end = text.find_first_of("<>", start + 1);
            if (start == text.npos || end == text.npos) break;
            rich.text += ToUtf16(text.substr(0, start));
            if (text[end] == '>' && Tag(text.substr(start + 1, end - start - 1))) {
                text.remove_prefix(end + 1);
            } else {
                rich.text += u'<';
                text.remove_prefix(start + 1);
            }
        }
        rich.text += ToUtf16(text);
        return std::move(rich);
    }

private:
    struct OpenTag {
        std::string_view name;
        TextSpan span;
    };

    bool Tag(std::string_view tag) {
        constexpr std::size_t kDeepest = 32;
        if (tag.starts_with('/')) return Close(tag.substr(1));
        if (open.size() > kDeepest) return false;
        std::size_t equals = std::min(tag.find('='), tag.size());
        std::string_view name = tag.substr(0, equals);
        std::string_view value = tag.substr(std::min(equals + 1, tag.size()));
        if (value.size() >= 2 && value.front() == '"' && value.back() == '"')
            value = value.substr(1, value.size() - 2);

        TextSpan span = open.back().span;
        if (name == "color") {
            std::optional<Color> color = FindColor(value);
            if (!color) return false;
            span.color = color;
        } else if (name == "size") {
            bool percent = value.ends_with('%');
            std::optional<float> size = ParseNumber<float>(value.substr(0, value.size() - percent));
            if (!size || !(*size > 0 && *size <= 1000)) return false;
            span.size = percent ? span.size * *size / 100 : *size;
        } else if (tag == "b") {
            span.font = Fonts::Heavy(span.font);
        } else if (tag == "i") {
            span.slanted = true;
        } else if (name == "link") {
            span.link = int(rich.links.size());
            rich.links.emplace_back(value);
        } else if (name == "sprite" && !value.empty() && !(isLetter && Assets::IsSeal(value))) {
            span.sprite = int(rich.sprites.size());
            rich.sprites.emplace_back(value);
            Begin(span);
            rich.text += u'\ufffc';
            Begin(open.back().span);
            return true;
        } else {
            return false;
        }
        open.push_back({name, span});
        Begin(span);
        return true;
    }

    // Closes the innermost of that name and what was left open inside it. An end without a beginning is
    // dropped.
    bool Close(std::string_view name) {
        static constexpr std::string_view kNames[] = {"color", "size", "b", "i", "link"};
        if (std::ranges::find(kNames, name) == std::end(kNames)) return false;
        for (std::size_t i = open.size() - 1; i > 0; i--) {
            if (open[i].name != name) continue;
            open.resize(i);
            Begin(open.back().span);
            break;
        }
        return true;
    }

    void Begin(TextSpan span) {
        span.begin = std::uint32_t(rich.text.size());
        if (rich.spans.back().begin == span.begin)
            rich.spans.back() = span;
        else
            rich.spans.push_back(span);
    }

    RichText rich;
    std::vector<OpenTag> open;
    const bool isLetter;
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
    return ReplaceAll(text, "<", Concat('<', kWordJoiner));
}

std::string OnlyLinks(std::string_view text, std::string_view color) {
    const RichText rich = ParseMarkup(text, {});
    std::string plain;
    int link = -1;
    const auto goOn = [&](int next) {
        if (next == link) return;
        if (link >= 0) plain += "</color></link>";
        if (next >= 0) plain += Concat("<link=", rich.links[std::size_t(next)], "><color=", color, '>');
        link = next;
    };
    for (std::size_t i = 0; i < rich.spans.size(); i++) {
        const TextSpan& span = rich.spans[i];
        const std::size_t end = i + 1 < rich.spans.size() ? rich.spans[i + 1].begin : rich.text.size();
        if (span.sprite >= 0) continue;
        goOn(span.link);
        plain += EscapeMarkup(ToUtf8(std::u16string_view(rich.text).substr(span.begin, end - span.begin)));
    }
    goOn(-1);
    return plain;
}

}
