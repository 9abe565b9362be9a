// A game server that answers as the test tells it, on a transport that can delay, lose and spoil its answers:
//
//     ReplyTo("InboxList", std::vector{mail});                 // with this record
//     ReplyTo("InboxList", EErrorCode::ServerInnerError);      // with a failure
//     transport.SpoilNext("InboxList", engine::Spoil::Cut);    // its next answer gets lost
//     EXPECT_EQ(TimesAsked("InboxList"), 1);
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/Envelopes.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/net/DirectTransport.h"
#include "game/net/Session.h"

namespace game {

class TestServer {
public:
    // ---- what it says from now on. The game knows no other routes than those of Session::routeDict, where
    // ReplyTo puts its own. Reply is for all routes that have no reply of their own.
    template <class T> void Reply(const T& data, EErrorCode status = EErrorCode::None) {
        Keep(kOthers, ServerMsg<T>{status, data});
    }
    void Reply(EErrorCode status) { Keep(kOthers, ServerMsg<MaterialItem>{status, {}}); }
    template <class T>
    void ReplyTo(const std::string& route, const T& data, EErrorCode status = EErrorCode::None) {
        Keep(route, ServerMsg<T>{status, data});
    }
    void ReplyTo(const std::string& route, EErrorCode status) {
        Keep(route, ServerMsg<MaterialItem>{status, {}});
    }

    // ---- what it has heard
    struct Received {
        std::string route, json; // the record that was sent
    };
    std::vector<Received> received; // the newest one last; tests may clear it
    int lastRequest = 0;            // the number of the newest one, which another try keeps

    int TimesAsked(std::string_view route) const {
        return int(std::ranges::count(received, route, &Received::route));
    }
    // The newest record for this route, or nothing.
    std::string LastSent(std::string_view route) const {
        const auto last = std::ranges::find(received.rbegin(), received.rend(), route, &Received::route);
        return last == received.rend() ? "" : last->json;
    }

private:
    static constexpr const char* kOthers = "";
    template <class T> void Keep(const std::string& route, const T& reply) {
        replies[route] = NetMsgHelper::SerializeAndEncrypt(reply);
        if (route != kOthers) Session::routeDict[route] = "http://server/" + route;
    }
    engine::HttpReply Answer(const engine::HttpRequest& request) {
        const auto envelope = NetMsgHelper::Deserialize<RequestParameter>(request.body);
        const std::string route = request.url.substr(request.url.rfind('/') + 1);
        received.push_back({route, NetMsgHelper::GetDecryptedData(envelope.value().data)});
        lastRequest = envelope->requestId;
        const auto own = replies.find(route);
        return {.status = 200, .body = own == replies.end() ? replies[kOthers] : own->second};
    }
    std::map<std::string, std::string> replies; // by route, encoded

public:
    // What comes over a websocket, such as the match server's.
    std::function<void(engine::SocketId, std::string_view)> onFrame = [](auto, auto) {};
    engine::DirectTransport transport{{.answer = [this](auto& request) { return Answer(request); },
                                       .opened = [](auto, auto&) {},
                                       .received = [this](auto id, auto text) { onFrame(id, text); }}};
};

}
