#include "game/net/Session.h"

#include "common/records/Envelopes.h"

#include <random>

namespace game::Session {

std::string MatchServer() {
    return "ws" + server.substr(std::string_view("http").size()) + "/prod"; // https becomes wss
}

engine::HttpHeaders Headers() {
    if (token.empty()) return {};
    return {{kTokenHeader, token}};
}

int NewNumber() {
    static std::uint32_t last = std::random_device()();
    return int(++last & 0x7fff'ffff);
}

}
