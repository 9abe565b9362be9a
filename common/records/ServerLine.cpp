#include "common/records/ServerLine.h"

#include "engine/base/Log.h"

namespace game {

namespace {

// Replaces each of these signs by a space, if `goesBefore` is true for the letter behind it.
template <class F>
std::string WithoutSigns(const std::string& text, std::u16string_view signs, F goesBefore) {
    std::u16string letters = engine::ToUtf16(text);
    for (std::size_t i = 0; i < letters.size(); i++) {
        const char16_t next = i + 1 < letters.size() ? letters[i + 1] : u' ';
        if (signs.find(letters[i]) != signs.npos && goesBefore(next)) letters[i] = u' ';
    }
    return std::string(engine::Trim(engine::ReplaceAll(engine::ToUtf8(letters), "  ", " ")));
}

// A description stands in quotes. Whatever looks like a quote, or two apostrophes, would seem to end it.
std::string WithoutQuotes(std::string text) {
    constexpr std::u16string_view kQuotes = u"\"“”„‟«»「」『』｢｣﹁﹂﹃﹄"
                                            u"〝〞〟〃＂❝❞❠⹂ʺ˝ˮ˶״″‴‶‷⁗";
    constexpr std::u16string_view kApostrophes = u"'‘’‚‛‹›`´ʹʻʼʽˈˊˋ׳՚′‵❛❜❟＇｀ꞌ";
    for (const char* longer : {"🙶", "🙷", "🙸"}) // than one UTF-16 unit
        text = engine::ReplaceAll(text, longer, " ");
    const auto always = [](char16_t) { return true; };
    const auto isApostrophe = [=](char16_t next) { return kApostrophes.find(next) != kApostrophes.npos; };
    return WithoutSigns(WithoutSigns(text, kQuotes, always), kApostrophes, isApostrophe);
}

bool IsDigit(char16_t letter) { return letter >= u'0' && letter <= u'9'; }

}

std::string ServerName(const std::string& name, std::size_t most) {
    // Most names have so few bytes that characters needn't be counted. Longer ones are cut by UTF-16 units,
    // of which a character can have several: there may be fewer characters then, never more.
    const bool isTooLong = name.size() > most && engine::CountCharacters(name) > most;
    return isTooLong ? engine::Utf16Substring(name, 0, most) : name;
}

std::string ThingName(const std::string& name, std::size_t most) {
    constexpr std::u16string_view kSigns = u".:;/\\@!?…․．：；／＼＠！？。";
    const auto isNoNumber = [](char16_t next) { return !IsDigit(next); }; // "1.5 kg" stays as it is
    return ServerName(WithoutSigns(ServerLine(name), kSigns, isNoNumber), most);
}

std::string ThingDescription(const std::string& text) {
    constexpr std::size_t kLongest = 80; // characters; the game's own have 68
    constexpr std::u16string_view kSignsOfAddresses = u".:/\\@․．／＼＠";
    const auto isInWord = [](char16_t next) { return next != u' ' && !IsDigit(next); }; // not at its end
    const std::string line = WithoutSigns(WithoutQuotes(ServerLine(text)), kSignsOfAddresses, isInWord);
    return line.empty() ? line : engine::Concat("“", ServerName(line, kLongest), "”");
}

}
