#include "game/net/PastedAddress.h"

#include "engine/base/Text.h"

#include <regex>

namespace game {

namespace {

// Without TLS only this machine is trusted. Who clicks the key twice to copy it may miss its last sign.
std::string Read(const std::string& word) {
    static const std::regex shared(R"((https://)?([^/#]{1,300}?)/?(#sha256//[A-Za-z0-9+/]{43})?=?[.,;]?)",
                                   std::regex::icase),
        own(R"((http://(localhost|127\.0\.0\.1)(:\d{1,5})?)/?)");
    std::smatch found;
    if (std::regex_match(word, found, own)) return found[1];
    if (!std::regex_match(word, found, shared)) return {};
    if (!found[1].matched && !found[3].matched) return {}; // any word
    return "https://" + found[2].str() + (found[3].matched ? found[3].str() + '=' : "");
}

}

std::string AddressIn(std::string_view pasted) {
    std::string text(pasted);
    for (const char* beside :
         {"LANECREST_SERVER=", "'", "\"", "`", "‘", "’", "“", "”", "<", ">", "\t", "\r", "\n"})
        text = engine::ReplaceAll(text, beside, " ");
    for (const std::string& word : engine::Split(text, " "))
        if (const std::string address = Read(word); !address.empty()) return address;
    return Read(engine::ReplaceAll(text, " ", "")); // a mail has broken the line
}

}
