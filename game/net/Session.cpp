#include "game/net/Session.h"

#include "common/records/Envelopes.h"
#include "game/core/log/GameLog.h"

#include <random>

namespace game::Session {

std::string WithKey(std::string url) {
    const engine::PinnedUrl own(server);
    if (!own.key.empty() && url.starts_with(own.url + "/")) url += "#" + own.key;
    return url;
}

std::string AddressOn(std::string_view path) {
    return WithKey(engine::PinnedUrl(server).url + std::string(path));
}

std::string AddressOf(const std::string& route) {
    if (route.starts_with('/')) return engine::PinnedUrl(server).url + route;
    const auto found = routeDict.find(route);
    if (found != routeDict.end()) return found->second;
    GameLog::LogError("Network", "Get url error", route);
    return {};
}

std::string MatchServer() {
    return "ws" + AddressOn("/prod").substr(std::string_view("http").size()); // https becomes wss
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
