/*
 * Runs the servers inside the game's process: the transport's callbacks lead HTTP requests to
 * Answer and socket events to the match server, and its steps drive matches and the hall. Open
 * builds hall and servers, in the constructor and again at each Restart. The callbacks reach them
 * through the members, so they find the current ones.
 */
#include "server/net/DirectServers.h"

#include "common/records/CommonRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"

namespace game::server {

namespace {

// Names are compared exactly, case included. The first match counts, and a missing header gives an
// empty string.
std::string HeaderOf(const engine::HttpHeaders& headers, std::string_view name) {
    for (auto& [key, value] : headers)
        if (key == name) return value;
    return {};
}

struct Status { // of a ServerMsg, without its data
    EErrorCode status{};
    FIELDS(status)
};
EErrorCode StatusOf(std::string_view answer) {
    return NetMsgHelper::Deserialize<Status>(NetMsgHelper::GetDecryptedData(answer)).value().status;
}

}

DirectServers::DirectServers(ServerWorld given) : world(std::move(given)), transport(EntryPoints()) {
    // `begin` is computed with the given clock before this one replaces it. If that says 1000 when
    // real time is 40, `begin` is 960; ten seconds later, with `ahead` at 5, the servers read 960
    // + 5 + 50 = 1015.
    world.now = [this, begin = world.now() - engine::Clock::RealTime()] {
        return begin + ahead + engine::Clock::RealTime();
    };
    Open();
}

// The transport only calls them while it exists, and it goes first.
engine::DirectServer DirectServers::EntryPoints() {
    engine::DirectServer server;
    server.answer = [this](const engine::HttpRequest& request) { return Answer(request); };
    server.opened = [this](engine::SocketId socket, const engine::HttpHeaders& headers) {
        connections.insert(socket);
        servers->match.OnOpened(socket, HeaderOf(headers, kTokenHeader));
    };
    server.received = [this](engine::SocketId socket, std::string_view text) {
        servers->match.OnReceived(socket, text);
    };
    server.closed = [this](engine::SocketId socket) {
        connections.erase(socket);
        servers->match.OnClosed(socket);
    };
    server.step = [this] { // tests call servers->game.Step themselves
        servers->match.Step();
        hall->Step(*servers);
    };
    return server;
}

void DirectServers::Open() {
    servers.reset(); // first: only one may have the database
    // Job and callback both run before the call returns, in the caller's thread.
    const auto workAtOnce = [](auto job, auto done) {
        job();
        done();
    };
    hall.emplace(workAtOnce);
    const Wire wire{
        .send = [this](ConnectionId to, std::string frame) { transport.SendTo(to, std::move(frame)); },
        .close = [this](ConnectionId connection) { transport.Close(connection); }};
    servers.emplace(world, hall->Among(wire));
}

void DirectServers::Restart() {
    Open();
    engine::DirectTransport::lastTrouble = engine::Clock::RealTime();
    // Emptied before the loop, so that a `closed` callback during Close would erase from the
    // member and not from the set being walked.
    const std::set<ConnectionId> broken = std::exchange(connections, {});
    for (ConnectionId connection : broken) transport.Close(connection);
}

engine::HttpReply DirectServers::Answer(const engine::HttpRequest& request) {
    const std::string_view path = std::string_view(request.url).substr(std::string_view(kAddress).size());
    const bool isCall = request.method == "POST";
    if (!isCall) downloads.push_back(engine::Concat(request.method, ' ', path));
    const Route* route = isCall ? FindRoute(path) : nullptr;
    if (route) asked.Raise(*route, request.body);
    // The servers never see a refused request. The refusal travels in the encrypted body, under a
    // normal HTTP status.
    if (route && refusal && route->kind == Kind::Changes) {
        answered.Raise(*route, *refusal);
        return {.status = 200, .body = NetMsgHelper::SerializeAndEncrypt(ServerMsg<EmptyResponse>{*refusal})};
    }
    const std::string token = HeaderOf(request.headers, kTokenHeader);
    const HttpAnswer answer = servers->game.AnswerHttp(
        request.method, {.path = path, .token = token, .body = request.body, .address = kAddress});
    engine::HttpReply reply{.isHttpError = answer.status >= 400, .status = answer.status};
    reply.headers = {{"Content-Length", std::to_string(answer.body->size())}};
    if (request.method != "HEAD") reply.body = *answer.body;
    // The status has to be decrypted out of the finished reply, which is skipped when nobody
    // listens.
    if (route && answered.HasListeners()) answered.Raise(*route, StatusOf(reply.body));
    return reply;
}

}
