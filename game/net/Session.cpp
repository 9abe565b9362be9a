#include "game/net/Session.h"

#include "common/records/Envelopes.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/PlayerKey.h"
#include "game/net/OwnServer.h"

#include <optional>
#include <random>

namespace game::Session {

namespace {

constexpr std::uint32_t kLargestNumber = 0x7fff'ffff; // of requests; after it they begin anew
constexpr const char* kUsualPrefix = "/prod/Bowling";
std::string prefix = kUsualPrefix; // of the routes' paths
std::string matchServer;           // only if UseServer has named one elsewhere

// The game's own server, while another one is used.
struct OwnServerAside {
    std::string server;
    std::function<void()> findServer;
};
std::optional<OwnServerAside> aside;

// In "https://host/path" or "host/path"; npos without one.
std::size_t PathBegin(const std::string& url) {
    const std::size_t scheme = url.find("://");
    return url.find('/', scheme == url.npos ? 0 : scheme + 3);
}

std::string PrefixIn(const std::string& url) {
    std::string path = url.substr(std::min(PathBegin(url), url.size()));
    while (path.ends_with('/')) path.pop_back();
    return path.empty() ? kUsualPrefix : path;
}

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
    const std::string host = given.url.substr(0, PathBegin(given.url));
    const std::string matchBefore = MatchServer(); // which the makers' form may give back
    prefix = PrefixIn(given.url);
    token.clear(); // it is another server's; so are the routes, until the next sign-in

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
    if (!there.key.empty()) return there.key;
    return named.empty() ? "" : there.url;
}

std::string Stranger() { return AccountMark().empty() ? "" : engine::PinnedUrl(server).url; }

// A server is told apart by its key or, if an authority vouches for it, by its name. Without TLS neither is
// sure.
std::string DeviceId() {
    engine::PinnedUrl there(server);
    for (char& c : there.url) c = char(std::tolower(static_cast<unsigned char>(c)));
    if (!there.url.starts_with("https://")) return SysInfo::deviceId("");
    return SysInfo::deviceId(there.key.empty() ? there.url : there.key);
}

std::string WithKey(std::string url) {
    if (server.empty()) return url; // none is known yet
    const engine::PinnedUrl here(server);
    const std::size_t begin = url.find("://") == url.npos ? 0 : PathBegin(url);
    // Without what follows a '#': another key would not be this server's.
    std::string path = begin == url.npos ? "/" : url.substr(begin, url.find('#', begin) - begin);
    if (!path.starts_with('/')) path = '/' + path;
    return here.url + path + (here.key.empty() ? "" : '#' + here.key);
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
    if (!matchServer.empty() || server.empty()) return matchServer;
    return "ws" + WithKey("/prod").substr(kHttp.size()); // "https" becomes "wss"
}

engine::HttpHeaders Headers() {
    if (token.empty()) return {};
    return {{kTokenHeader, token}};
}

int NewNumber() {
    static std::uint32_t last = std::random_device()();
    last++;
    return int(last & kLargestNumber);
}

// The shorter way between the two tells.
bool IsBefore(int number, int other) {
    const std::uint32_t ahead = (std::uint32_t(other) - std::uint32_t(number)) & kLargestNumber;
    return ahead > 0 && ahead <= kLargestNumber / 2;
}

}
