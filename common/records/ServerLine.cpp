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
    constexpr std::size_t kLongest = 80; // characters; the game's own have 73
    const auto isInWord = [](char16_t next) { return next != u' ' && !IsDigit(next); };
    const auto isAnything = [](char16_t) { return true; };
    const std::string open =
        WithoutSigns(ServerLine(text), u"\"“”„‟«»「」『』", isAnything); // they would end ours
    const std::string line = WithoutSigns(open, u".:/\\@․．／＼＠", isInWord);
    return line.empty() ? line : engine::Concat("“", ServerName(line, kLongest), "”");
}

}
