#include "game/net/Session.h"

#include "common/records/Envelopes.h"
#include "game/core/log/GameLog.h"

#include <optional>
#include <random>

namespace game::Session {

namespace {
struct Own {
    std::string server;
    std::function<void()> findServer;
};
std::optional<Own> own; // while another one is used
std::string prefix = "/prod/Bowling", matchServer;
}

std::string OwnAddress() { return engine::PinnedUrl(own ? own->server : server).url; }

void UseServer(const std::string& urlPrefix, const std::string& match) {
    const std::size_t scheme = urlPrefix.find("://");
    const std::size_t path = urlPrefix.find('/', scheme == urlPrefix.npos ? 0 : scheme + 3);
    const std::string host = urlPrefix.substr(0, path);
    prefix = path == urlPrefix.npos ? "" : urlPrefix.substr(path);
    while (prefix.ends_with('/')) prefix.pop_back();
    const bool isOwn = host.empty() || host == OwnAddress();
    if (!own && !isOwn) own = {server, std::exchange(findServer, [] {})};
    if (!isOwn) server = host;
    if (own && isOwn) {
        server = own->server;
        findServer = own->findServer;
        own.reset();
        findServer();
    }
    matchServer.clear();
    if (match != MatchServer()) matchServer = match; // else it follows the server, whose port may change
}

std::string WithKey(std::string url) {
    const engine::PinnedUrl own(server);
    if (!own.key.empty() && url.starts_with(own.url + "/")) url += "#" + own.key;
    return url;
}

std::string AddressOn(std::string_view path) {
    return WithKey(engine::PinnedUrl(server).url + std::string(path));
}

std::string AddressOf(const std::string& route) {
    if (route.starts_with('/')) return engine::PinnedUrl(server).url + prefix + route;
    const auto found = routeDict.find(route);
    if (found != routeDict.end()) return found->second;
    GameLog::LogError("Network", "Get url error", route);
    return {};
}

std::string MatchServer() {
    if (!matchServer.empty()) return matchServer;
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
