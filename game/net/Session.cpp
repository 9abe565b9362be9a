#include "game/net/Session.h"

#include "common/records/Envelopes.h"
#include "game/core/log/GameLog.h"

#include <random>

namespace game::Session {

std::string AddressOf(const std::string& route) {
    if (route.starts_with('/')) return server + route;
    const auto found = routeDict.find(route);
    if (found != routeDict.end()) return found->second;
    GameLog::LogError("Network", "Get url error", route);
    return {};
}

std::string MatchServer() {
    if (server.empty()) return {};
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
