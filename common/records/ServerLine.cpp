#include "common/records/ServerLine.h"

#include "engine/base/Log.h"

namespace game {

namespace {

// Those that are followed by `isFollowed` become spaces.
template <class F>
std::string WithoutSigns(const std::string& text, std::u16string_view signs, F isFollowed) {
    std::u16string letters = engine::ToUtf16(text);
    for (std::size_t i = 0; i < letters.size(); i++) {
        const char16_t next = i + 1 < letters.size() ? letters[i + 1] : u' ';
        if (signs.find(letters[i]) != signs.npos && isFollowed(next)) letters[i] = u' ';
    }
    return std::string(engine::Trim(engine::ReplaceAll(engine::ToUtf8(letters), "  ", " ")));
}

// What looks like the quotes around a description would end them, and so would two apostrophes.
std::string WithoutQuotes(std::string text) {
    constexpr std::u16string_view kQuotes = u"\"“”„‟«»「」『』｢｣﹁﹂﹃﹄"
                                            u"〝〞〟〃＂❝❞❠⹂ʺ˝ˮ˶״″‴‶‷⁗";
    constexpr std::u16string_view kApostrophes = u"'‘’‚‛‹›`´ʹʻʼʽˈˊˋ׳՚′‵❛❜❟＇｀ꞌ";
    for (const char* ornament : {"🙶", "🙷", "🙸"}) text = engine::ReplaceAll(text, ornament, " ");
    text = WithoutSigns(text, kQuotes, [](char16_t) { return true; });
    return WithoutSigns(text, kApostrophes,
                        [=](char16_t next) { return kApostrophes.find(next) != kApostrophes.npos; });
}

bool IsDigit(char16_t letter) { return letter >= u'0' && letter <= u'9'; }

}

std::string ServerName(const std::string& name, std::size_t most) {
    return name.size() > most && engine::CountCharacters(name) > most ? engine::Utf16Substring(name, 0, most)
                                                                      : name;
}

std::string ThingName(const std::string& name, std::size_t most) {
    const auto isNoNumber = [](char16_t next) { return !IsDigit(next); }; // "1.5 kg"
    constexpr std::u16string_view kSigns = u".:;/\\@!?…․．：；／＼＠！？。";
    return ServerName(WithoutSigns(ServerLine(name), kSigns, isNoNumber), most);
}

std::string ThingDescription(const std::string& text) {
    constexpr std::size_t kLongest = 80; // characters; the game's own have 68
    const auto isInWord = [](char16_t next) { return next != u' ' && !IsDigit(next); };
    const std::string line = WithoutSigns(WithoutQuotes(ServerLine(text)), u".:/\\@․．／＼＠", isInWord);
    return line.empty() ? line : engine::Concat("“", ServerName(line, kLongest), "”");
}

}
