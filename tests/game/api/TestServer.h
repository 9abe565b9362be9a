// A game server that answers as it is told, on a transport that can delay, lose and spoil its answers.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/Envelopes.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/net/DirectTransport.h"
#include "game/net/Session.h"

namespace game {

class TestServer {
public:
    // What it says from now on: to one route, which the game knows from then on, or to all others.
    template <class T> void Reply(const T& data, EErrorCode status = EErrorCode::None) {
        ReplyTo("", data, status);
    }
    void Reply(EErrorCode status) { ReplyTo("", status); }
    template <class T>
    void ReplyTo(const std::string& route, const T& data, EErrorCode status = EErrorCode::None) {
        Keep(route, ServerMsg<T>{status, data});
    }
    void ReplyTo(const std::string& route, EErrorCode status) {
        Keep(route, ServerMsg<MaterialItem>{status, {}});
    }

    struct Received {
        std::string route, json;
    };
    std::vector<Received> received;
    int lastRequest = 0; // its number

private:
    template <class T> void Keep(const std::string& route, const T& reply) {
        replies[route] = NetMsgHelper::SerializeAndEncrypt(reply);
        if (!route.empty()) Session::routeDict[route] = "http://server/" + route;
    }
    engine::HttpReply Answer(const engine::HttpRequest& request) {
        const auto envelope = NetMsgHelper::Deserialize<RequestParameter>(request.body);
        const std::string route = request.url.substr(request.url.rfind('/') + 1);
        received.push_back({route, NetMsgHelper::GetDecryptedData(envelope.value().data)});
        lastRequest = envelope->requestId;
        const auto own = replies.find(route);
        return {.status = 200, .body = own == replies.end() ? replies[""] : own->second};
    }
    std::map<std::string, std::string> replies;

public:
    std::function<void(engine::SocketId, std::string_view)> onFrame = [](auto, auto) {};
    engine::DirectTransport transport{{.answer = [this](auto& request) { return Answer(request); },
                                       .opened = [](auto, auto&) {},
                                       .received = [this](auto id, auto text) { onFrame(id, text); }}};
};

}
