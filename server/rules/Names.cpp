#include "server/rules/Names.h"

#include "engine/base/Text.h"
#include "engine/base/Typed.h"

#include <algorithm>
#include <vector>

namespace game::server {

namespace {

using Words = std::vector<std::string>;

// How a name is read at a glance. "i", "I", "l" and "1" are read as whatever fits, so all become "l".
std::string ReadingOf(std::string_view name) {
    return engine::ReplaceAll(engine::PlainLookOf(name), "i", "l");
}

Words ReadingsOf(std::initializer_list<const char*> words) {
    Words readings;
    for (const char* word : words) readings.push_back(ReadingOf(word));
    return readings;
}

bool Has(const Words& words, const std::string& reading) { return std::ranges::count(words, reading) > 0; }

// Whether a name that is read like this belongs to the makers.
bool IsReservedReading(const std::string& name) {
    // In any part of a name.
    static const Words anywhere = ReadingsOf({"lanecrest", "客服", "官方", "管理员", "管理員", "サポート"});
    // As a word of a name, such as in "Admin Tom".
    static const Words titles =
        ReadingsOf({"support", "admin", "admins", "administrator", "administrators", "moderator",
                    "moderators", "gm", "gamemaster", "gamemasters", "helpdesk"});
    // As the whole name.
    static const Words alone =
        ReadingsOf({"makers", "help", "mod", "mods", "staff", "developer", "developers", "official", "system",
                    "server", "security", "系统", "系統"});
    // These make no difference beside the words above, as in "Game Support Team".
    static const Words beside =
        ReadingsOf({"the", "game", "player", "customer", "team", "account", "service", "message", "notice",
                    "news", "info", "alert", "warning", "mail", "消息", "通知", "公告", "信息"});
    std::string reading = ReadingOf(name);
    const auto isWithin = [&](const std::string& word) { return reading.find(word) != std::string::npos; };
    if (std::ranges::any_of(anywhere, isWithin)) return true;
    for (const std::string& word : engine::WordsOf(name))
        if (Has(titles, ReadingOf(word))) return true;
    if (Has(titles, reading)) return true;
    for (const std::string& word : beside) reading = engine::ReplaceAll(reading, word, "");
    return Has(titles, reading) || Has(alone, reading);
}

// Where a name stands slanted, some Russian letters look like Latin ones.
std::string Slanted(std::string name) {
    constexpr std::pair<const char*, const char*> kLetters[] = {
        {"п", "n"}, {"т", "m"}, {"и", "u"}, {"д", "g"}};
    for (const auto& [letter, look] : kLetters) name = engine::ReplaceAll(name, letter, look);
    return name;
}

// Some write "Lanecr3st". A 0 looks like a letter anyway.
std::string WithLettersForSigns(std::string name) {
    constexpr std::string_view kSigns = "34578@$!", kLetters = "eastbasi"; // one for each
    static_assert(kSigns.size() == kLetters.size());
    for (char& each : name)
        if (const auto sign = kSigns.find(each); sign != kSigns.npos) each = kLetters[sign];
    return name;
}

}

bool IsReserved(const std::string& name) {
    const std::string withoutNumber = name.substr(0, name.find_last_not_of("0123456789 ") + 1);
    for (const std::string& each : {name, withoutNumber, WithLettersForSigns(withoutNumber)})
        if (IsReservedReading(each) || IsReservedReading(Slanted(each))) return true;
    return false;
}

}
