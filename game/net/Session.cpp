#include "game/net/Session.h"

#include "common/records/Envelopes.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/PlayerKey.h"
#include "game/net/OwnServer.h"

#include <optional>
#include <random>

namespace game::Session {

namespace {

constexpr const char* kUsualPrefix = "/prod/Bowling";
std::string prefix = kUsualPrefix; // of the routes' paths
std::string matchServer;           // only if UseServer has named one elsewhere

// The game's own server, while another one is used.
struct OwnServerAside {
    std::string server;
    std::function<void()> findServer;
};
std::optional<OwnServerAside> aside;

void LeaveOwnServerFor(const std::string& other) {
    if (!aside) {
        aside = {server, findServer};
        findServer = [] {};
    }
    server = other;
}

void ReturnToOwnServer() {
    if (!aside) return;
    server = aside->server;
    findServer = aside->findServer;
    aside.reset();
    findServer(); // it may have moved meanwhile
}

}

std::string OwnAddress() { return engine::PinnedUrl(aside ? aside->server : server).url; }

void UseServer(const std::string& urlPrefix, const std::string& match) {
    const engine::PinnedUrl given(urlPrefix);
    const std::string matchBefore = MatchServer();
    const std::size_t scheme = given.url.find("://");
    const std::size_t path = given.url.find('/', scheme == given.url.npos ? 0 : scheme + 3);
    const std::string host = given.url.substr(0, path);
    prefix = path == given.url.npos ? "" : given.url.substr(path);
    while (prefix.ends_with('/')) prefix.pop_back();
    if (prefix.empty()) prefix = kUsualPrefix;
    token.clear(); // it is another server's

    if (host.empty() || host == OwnAddress())
        ReturnToOwnServer();
    else
        LeaveOwnServerFor(given.key.empty() ? host : host + "#" + given.key);

    // Only a match server elsewhere is kept by name. The usual one follows the game server, whose port may
    // change.
    matchServer.clear();
    if (!match.empty() && match != MatchServer() && match != matchBefore) matchServer = match;
}

// Where no TLS is used, the server is on this machine.
bool IsShared() { return !OwnServer::isUsed && !named.starts_with("http://"); }

std::string AccountMark() {
    const engine::PinnedUrl there(server);
    return named.empty() || !there.key.empty() ? there.key : there.url;
}

// A server is told apart by its key or, if an authority vouches for it, by its name. Without TLS neither is
// sure, but then the server is on this machine.
std::string DeviceId() {
    engine::PinnedUrl there(server);
    std::ranges::transform(there.url, there.url.begin(),
                           [](unsigned char c) { return char(std::tolower(c)); });
    if (!there.url.starts_with("https://")) return SysInfo::deviceId("");
    return SysInfo::deviceId(there.key.empty() ? there.url : there.key);
}

std::string WithKey(std::string url) {
    if (server.empty()) return url; // none is known yet
    const engine::PinnedUrl here(server);
    const std::size_t scheme = url.find("://");
    const std::size_t begin = scheme == url.npos ? 0 : url.find('/', scheme + 3);
    // Without what follows a '#': another key would not be this server's.
    std::string path = begin == url.npos ? "/" : url.substr(begin, url.find('#', begin) - begin);
    if (!path.starts_with('/')) path = '/' + path;
    return here.url + path + (here.key.empty() ? "" : '#' + here.key);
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
    constexpr std::string_view kHttp = "http";
    if (!matchServer.empty()) return matchServer;
    return "ws" + AddressOn("/prod").substr(kHttp.size()); // "https" becomes "wss"
}

engine::HttpHeaders Headers() {
    if (token.empty()) return {};
    return {{kTokenHeader, token}};
}

int NewNumber() {
    static std::uint32_t last = std::random_device()();
    last++;
    return int(last & 0x7fff'ffff);
}

}
