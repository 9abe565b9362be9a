#include "server/rules/Names.h"

#include "engine/base/Text.h"
#include "engine/base/Typed.h"

#include <algorithm>
#include <vector>

namespace game::server {

namespace {

using Looks = std::vector<std::string>;

Looks LooksOf(std::initializer_list<const char*> words) {
    Looks looks;
    for (const char* word : words) looks.push_back(engine::PlainLookOf(word));
    return looks;
}

bool IsReservedLook(const std::string& name) {
    static const Looks anywhere = LooksOf({"lanecrest", "客服", "官方", "管理员", "管理員", "サポート"}),
                       titles = LooksOf({"support", "admin", "admins", "administrator", "administrators",
                                         "moderator", "moderators", "gm", "gamemaster", "gamemasters",
                                         "helpdesk"}), // "Admin Tom"
        alone = LooksOf({"makers", "help", "mod", "mods", "staff", "developer", "developers", "official",
                         "system", "server"}),
                       beside = LooksOf({"the", "game", "player", "customer", "team", "account", "service"});
    const auto isOneOf = [](const Looks& words, const std::string& look) {
        return std::ranges::find(words, look) != words.end();
    };
    std::string look = engine::PlainLookOf(name);
    if (std::ranges::any_of(anywhere,
                            [&](const std::string& word) { return look.find(word) != std::string::npos; }))
        return true;
    for (const auto& word : engine::Split(name, " "))
        if (isOneOf(titles, engine::PlainLookOf(word))) return true;
    if (isOneOf(titles, look)) return true;
    for (const std::string& word : beside) look = engine::ReplaceAll(look, word, "");
    return isOneOf(titles, look) || isOneOf(alone, look);
}

}

bool IsReserved(const std::string& name) {
    const std::string bare = name.substr(0, name.find_last_not_of("0123456789 ") + 1); // "Support 24"
    std::string spelt = bare; // "Lanecr3st"; 0 and 1 look like letters anyway
    constexpr std::string_view kSigns = "34578@$!", kLetters = "eastbasi";
    for (char& each : spelt)
        if (const auto sign = kSigns.find(each); sign != kSigns.npos) each = kLetters[sign];
    for (const std::string& each : {name, bare, spelt})
        for (const char* large : {"i", "l"}) // a large I is the one, and looks like the other
            if (IsReservedLook(engine::ReplaceAll(each, "I", large))) return true;
    return false;
}

}
