// Asks a game server of this process, as games do over the network. For sparring partners, tests and tools.
#pragma once
#include "engine/base/Log.h"
#include "server/core/GameServer.h"
#include "server/store/Route.h"

namespace game::server {

// `route`: the last part of its path. `requestId`: new for each request. Errors may lack a Reply.
template <class Reply, class Request> ServerMsg<Reply> Ask(GameServer& server, std::string_view route,
                                                           const std::string& token, int requestId,
                                                           const Request& request) {
    const std::string path = engine::Concat(kRouteFolder, route);
    const std::string body = engine::WriteJson(
        RequestParameter{.data = NetMsgHelper::SerializeAndEncrypt(request), .requestId = requestId});
    const std::string answer = server.Answer({.path = path, .token = token, .body = body, .address = ""});
    return NetMsgHelper::Deserialize<ServerMsg<Reply>>(NetMsgHelper::GetDecryptedData(answer)).value();
}

}
