#include "game/net/PastedAddress.h"

#include "engine/base/Text.h"

#include <regex>

namespace game {

namespace {

std::string AddressFrom(const std::string& word) {
    // Only this machine is trusted without TLS.
    static const std::regex local(R"((http://(localhost|127\.0\.0\.1)(:\d{1,5})?)/?)");
    // "https://" or the key may be missing, but not both, or any word would do. A key ends in '=', which is
    // easily lost when the key is copied by a double click.
    static const std::regex shared(R"((https://)?([^/#]{1,300}?)/?(#sha256//[A-Za-z0-9+/]{43})?=?[.,;]?)",
                                   std::regex::icase);
    std::smatch found;
    if (std::regex_match(word, found, local)) return found[1];
    if (!std::regex_match(word, found, shared)) return "";
    const auto &scheme = found[1], &host = found[2], &key = found[3];
    if (key.matched) return "https://" + host.str() + key.str() + '=';
    return scheme.matched ? "https://" + host.str() : "";
}

}

std::string AddressIn(std::string_view pasted) {
    std::string text(pasted);
    for (const char* noPartOfIt :
         {"LANECREST_SERVER=", "'", "\"", "`", "‘", "’", "“", "”", "<", ">", "\t", "\r", "\n"})
        text = engine::ReplaceAll(text, noPartOfIt, " ");
    const std::string joined = engine::ReplaceAll(text, " ", ""); // a mail may have broken its line
    const std::string whole = AddressFrom(joined);
    // Half a host looks like an address, too, but lacks the key.
    if (joined.starts_with("https://") && whole.find('#') != whole.npos) return whole;
    for (const std::string& word : engine::Split(text, " "))
        if (const std::string address = AddressFrom(word); !address.empty()) return address;
    return whole;
}

}
