// Stands in for the match server in tests of windows: answers what the game sends over its socket as the test
// tells it.
//
//     MatchServerFrames server;
//     onFrame = [&](SocketId socket, std::string_view text) { server.Receive(transport, socket, text); };
//     server.Answer(EMessageType::MatchSearch, EErrorCode::None, FoundOpponent());
#pragma once
#include "common/records/MatchFrames.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/net/DirectTransport.h"

namespace game {

class MatchServerFrames {
public:
    // What it answers to an action from now on; before that it is silent.
    template <class T> void Answer(EMessageType type, EErrorCode status, const T& data) {
        answers[GetString(type)] = {status, NetMsgHelper::SerializeAndEncrypt(data)};
    }
    void Answer(EMessageType type, EErrorCode status) { Answer(type, status, EmptyResponse()); }
    void FallSilent() { answers.clear(); }

    void Receive(engine::DirectTransport& transport, engine::SocketId socket, std::string_view text) {
        const auto frame = NetMsgHelper::Deserialize<RequestWrapper>(std::string(text)).value();
        heard[frame.action]++;
        const auto found = answers.find(frame.action);
        if (found == answers.end()) return;
        const auto& [status, data] = found->second;
        transport.SendTo(socket,
                         engine::WriteJson(ResponseWrapper{frame.action, status, data, frame.requestId}));
    }
    int Heard(EMessageType type) const { // how often the game has sent this
        const auto found = heard.find(GetString(type));
        return found == heard.end() ? 0 : found->second;
    }

private:
    struct Reply {
        EErrorCode status;
        std::string data; // encoded
    };
    std::map<std::string, Reply> answers; // by action
    std::map<std::string, int> heard;     // how many frames, by action
};

// Somebody to play against, with the player's own equipment.
MatchSearchResponseData FoundOpponent();

}
