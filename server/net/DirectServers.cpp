#include "server/net/DirectServers.h"

#include "common/records/CommonRecords.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"

namespace game::server {

namespace {
std::string HeaderOf(const engine::HttpHeaders& headers, std::string_view name) {
    for (auto& [key, value] : headers)
        if (key == name) return value;
    return {};
}
struct Status {
    EErrorCode status{};
    FIELDS(status)
};
EErrorCode StatusOf(std::string_view answer) {
    return NetMsgHelper::Deserialize<Status>(NetMsgHelper::GetDecryptedData(answer)).value().status;
}
}

DirectServers::DirectServers(ServerWorld given)
    : world(std::move(given)),
      transport({.answer = [this](const engine::HttpRequest& request) { return Answer(request); },
                 .opened =
                     [this](engine::SocketId socket, const engine::HttpHeaders& headers) {
                         connections.insert(socket);
                         servers->match.OnOpened(socket, HeaderOf(headers, kTokenHeader));
                     },
                 .received = [this](engine::SocketId socket,
                                    std::string_view text) { servers->match.OnReceived(socket, text); },
                 .closed =
                     [this](engine::SocketId socket) {
                         connections.erase(socket);
                         servers->match.OnClosed(socket);
                     },
                 .step =
                     [this] {
                         servers->match.Step();
                         hall->Step(*servers);
                     }}) {
    world.now = [this, begin = world.now() - engine::Clock::RealTime()] {
        return begin + ahead + engine::Clock::RealTime();
    };
    Open();
}

void DirectServers::Open() {
    servers.reset(); // one at a time may have the database
    hall.emplace(world.package, [](auto job, auto done) {
        job();
        done();
    });
    servers.emplace(
        world, hall->Among({.send = [this](ConnectionId to,
                                           std::string frame) { transport.SendTo(to, std::move(frame)); },
                            .close = [this](ConnectionId connection) { transport.Close(connection); }}));
}

void DirectServers::Restart() {
    Open();
    engine::DirectTransport::lastTrouble = engine::Clock::RealTime();
    for (ConnectionId connection : std::exchange(connections, {})) transport.Close(connection);
}

engine::HttpReply DirectServers::Answer(const engine::HttpRequest& request) {
    const std::string_view path = std::string_view(request.url).substr(std::string_view(kAddress).size());
    if (request.method != "POST") downloads.push_back(engine::Concat(request.method, ' ', path));
    const std::string token = HeaderOf(request.headers, kTokenHeader);
    const Route* route = request.method == "POST" ? FindRoute(path) : nullptr;
    if (route) asked.Raise(*route, request.body);
    if (route && refusal && route->kind == Kind::Changes) {
        answered.Raise(*route, *refusal);
        return {.status = 200, .body = NetMsgHelper::SerializeAndEncrypt(ServerMsg<EmptyResponse>{*refusal})};
    }
    HttpAnswer answer = servers->game.AnswerHttp(
        request.method, {.path = path, .token = token, .body = request.body, .address = kAddress});
    engine::HttpReply reply{.isHttpError = answer.status >= 400, .status = answer.status};
    reply.headers = {{"Content-Length", std::to_string(answer.body->size())}};
    if (request.method != "HEAD") reply.body = *answer.body;
    if (route && answered.HasListeners()) answered.Raise(*route, StatusOf(reply.body));
    return reply;
}

}
