#include "server/rules/Names.h"

#include "engine/base/Text.h"
#include "engine/base/Typed.h"

#include <algorithm>

namespace game::server {

namespace {

constexpr const char* kAnywhere[] = {"lanecrest", "客服", "官方", "管理员"};
constexpr const char* kAlone[] = {"support", "admin",     "administrator", "moderator", "mod",
                                  "staff",   "developer", "official",      "system",    "server"};
constexpr const char* kBeside[] = {"the", "game", "player", "customer", "team", "account", "service"};

// Accents, too, are hardly seen.
std::string BareLook(std::string_view text) {
    const auto isAccent = [](char16_t c) { return c >= 0x300 && c < 0x370; };
    std::u16string look = engine::ToUtf16(engine::LookOf(text));
    std::erase_if(look, isAccent);
    return engine::ToUtf8(look);
}

bool IsReservedLook(std::string look) {
    const auto isIn = [&](const char* word) { return look.find(BareLook(word)) != std::string::npos; };
    if (std::ranges::any_of(kAnywhere, isIn)) return true;
    for (const char* word : kBeside) look = engine::ReplaceAll(look, BareLook(word), "");
    return std::ranges::any_of(kAlone, [&](const char* word) { return look == BareLook(word); });
}

}

bool IsReserved(const std::string& name) {
    const std::string bare = name.substr(0, name.find_last_not_of("0123456789 ") + 1); // "Support 24"
    for (const std::string& each : {name, bare})
        for (const char* large : {"i", "l"}) // a large I is the one, and looks like the other
            if (IsReservedLook(BareLook(engine::ReplaceAll(each, "I", large)))) return true;
    return false;
}

}
