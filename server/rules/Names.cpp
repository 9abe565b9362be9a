#include "server/rules/Names.h"

#include "engine/base/Text.h"
#include "engine/base/Typed.h"

#include <algorithm>
#include <vector>

namespace game::server {

namespace {

using Looks = std::vector<std::string>;

// "i", "I", "l" and "1" are read as whatever fits.
std::string ReadingOf(std::string_view name) {
    return engine::ReplaceAll(engine::PlainLookOf(name), "i", "l");
}

Looks ReadingsOf(std::initializer_list<const char*> words) {
    Looks readings;
    for (const char* word : words) readings.push_back(ReadingOf(word));
    return readings;
}

bool IsReservedReading(const std::string& name) {
    static const Looks anywhere = ReadingsOf({"lanecrest", "客服", "官方", "管理员", "管理員", "サポート"}),
                       titles = ReadingsOf({"support", "admin", "admins", "administrator", "administrators",
                                            "moderator", "moderators", "gm", "gamemaster", "gamemasters",
                                            "helpdesk"}), // "Admin Tom"
        alone = ReadingsOf({"makers", "help", "mod", "mods", "staff", "developer", "developers", "official",
                            "system", "server", "security", "系统", "系統"}),
                       beside = ReadingsOf({"the", "game", "player", "customer", "team", "account", "service",
                                            "message", "notice", "news", "info", "alert", "warning", "mail",
                                            "消息", "通知", "公告", "信息"});
    const auto isOneOf = [](const Looks& words, const std::string& reading) {
        return std::ranges::find(words, reading) != words.end();
    };
    std::string reading = ReadingOf(name);
    if (std::ranges::any_of(anywhere,
                            [&](const std::string& word) { return reading.find(word) != std::string::npos; }))
        return true;
    for (const auto& word : engine::WordsOf(name))
        if (isOneOf(titles, ReadingOf(word))) return true;
    if (isOneOf(titles, reading)) return true;
    for (const std::string& word : beside) reading = engine::ReplaceAll(reading, word, "");
    return isOneOf(titles, reading) || isOneOf(alone, reading);
}

// As these letters look where a name stands slanted.
std::string Slanted(std::string name) {
    constexpr std::pair<const char*, const char*> kLetters[] = {
        {"п", "n"}, {"т", "m"}, {"и", "u"}, {"д", "g"}};
    for (const auto& [letter, look] : kLetters) name = engine::ReplaceAll(name, letter, look);
    return name;
}

}

bool IsReserved(const std::string& name) {
    const std::string bare = name.substr(0, name.find_last_not_of("0123456789 ") + 1); // "Support 24"
    std::string spelt = bare; // "Lanecr3st"; 0 looks like a letter anyway
    constexpr std::string_view kSigns = "34578@$!", kLetters = "eastbasi";
    for (char& each : spelt)
        if (const auto sign = kSigns.find(each); sign != kSigns.npos) each = kLetters[sign];
    return std::ranges::any_of(
        std::initializer_list<std::string>{name, bare, spelt},
        [](const std::string& each) { return IsReservedReading(each) || IsReservedReading(Slanted(each)); });
}

}
