#include "game/net/Session.h"

#include "common/records/Envelopes.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/SysInfo.h"
#include "game/net/OwnServer.h"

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
    constexpr const char* kUsual = "/prod/Bowling";
    const engine::PinnedUrl given(urlPrefix);
    const std::string matchBefore = MatchServer();
    const std::size_t scheme = given.url.find("://");
    const std::size_t path = given.url.find('/', scheme == given.url.npos ? 0 : scheme + 3);
    const std::string host = given.url.substr(0, path);
    prefix = path == given.url.npos ? "" : given.url.substr(path);
    while (prefix.ends_with('/')) prefix.pop_back();
    if (prefix.empty()) prefix = kUsual;
    const bool isOwn = host.empty() || host == OwnAddress();
    token.clear(); // of another server
    if (!own && !isOwn) own = {server, std::exchange(findServer, [] {})};
    if (!isOwn) server = given.key.empty() ? host : host + "#" + given.key;
    if (own && isOwn) {
        server = own->server;
        findServer = own->findServer;
        own.reset();
        findServer();
    }
    matchServer.clear();
    // Else it follows the server, whose port may change.
    if (!match.empty() && match != MatchServer() && match != matchBefore) matchServer = match;
}

// Addresses without TLS only lead to this machine.
bool IsShared() { return !OwnServer::isUsed && !named.starts_with("http://"); }

std::string AccountMark() {
    const engine::PinnedUrl there(server);
    return named.empty() || !there.key.empty() ? there.key : there.url;
}

// Only a key that TLS has verified counts. Where an authority vouches for the server, it does so for its
// name.
std::string DeviceId() {
    engine::PinnedUrl there(server);
    std::ranges::transform(there.url, there.url.begin(),
                           [](unsigned char c) { return char(std::tolower(c)); });
    if (!there.url.starts_with("https://")) return SysInfo::deviceId("");
    return SysInfo::deviceId(there.key.empty() ? there.url : there.key);
}

std::string WithKey(std::string url) {
    if (server.empty()) return url; // nobody has given any yet
    const engine::PinnedUrl own(server);
    const std::size_t scheme = url.find("://");
    const std::size_t path = scheme == url.npos ? 0 : url.find('/', scheme + 3);
    url = path == url.npos ? "/" : url.substr(path, url.find('#', path) - path); // it vouches for no key
    if (!url.starts_with('/')) url = '/' + url;
    return own.url + url + (own.key.empty() ? "" : '#' + own.key);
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
