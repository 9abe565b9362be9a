// A match server's end of the socket, for windows: says what the test tells it to.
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
        transport.SendTo(socket, engine::WriteJson(ResponseWrapper{frame.action, found->second.first,
                                                                   found->second.second, frame.requestId}));
    }
    int Heard(EMessageType type) const {
        const auto found = heard.find(GetString(type));
        return found == heard.end() ? 0 : found->second;
    }

private:
    std::map<std::string, std::pair<EErrorCode, std::string>> answers;
    std::map<std::string, int> heard;
};

// Somebody to play against, with the player's own equipment.
MatchSearchResponseData FoundOpponent();

}
