// One request to the match server. The functions of game/api/BattleRequests.h make them; GameRequestManager
// has the connection over which they go. Seconds are those of game time.
#pragma once
#include "common/records/MatchFrames.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Guard.h"
#include "game/net/IRequest.h"
#include "game/net/Session.h"

#include <functional>
#include <memory>

namespace game {

// A record as the messages to the match server carry it.
template <class T> std::string MatchPayload(const T& data) {
    return Session::encrypt ? NetMsgHelper::SerializeAndEncrypt(data) : NetMsgHelper::Serialize(data);
}

// The text of a message to the match server. Its end is the same whenever that is repeated.
std::string MatchFrame(EMessageType type, int msgId, const std::string& end);
std::string MatchFrameEnd(int requestId, const std::string& data, const std::string& throwRecord = {});

class IBattleRequest : public IRequest, public std::enable_shared_from_this<IBattleRequest> {
public:
    static constexpr float DEFAULT_TIMEOUT = 30;

    // `data` comes from MatchPayload.
    IBattleRequest(EMessageType type, const std::string& data, const std::string& throwRecord);

    // Called if no answer comes within the timeout of the functions below. The request then rests.
    IBattleRequest& OnTimeout(std::function<void(IBattleRequest&)> callback) {
        timedOut = std::move(callback);
        return *this;
    }

    void Send(float timeout = DEFAULT_TIMEOUT) { Start(Repeat::No, 0, timeout); }
    void SendContinously(float interval, float timeout = DEFAULT_TIMEOUT) {
        Start(Repeat::UntilAnswered, interval, timeout);
    }
    void SendUntilManualAbort(float interval, float timeout = DEFAULT_TIMEOUT) {
        Start(Repeat::UntilAborted, interval, timeout);
    }
    void SendIgnoreResponse() { Start(Repeat::No, 0, -1); } // waits for a connection as long as that takes
    void ContinueRequest(); // in the same way again, after a timeout or on a new connection

    void Abort() override { requesting = false; }
    bool Requesting() const override { return requesting; }
    bool IsWaiting() const { return requesting && waitingSince; } // for an answer
    bool IsUnderWay() const; // a slow line may still be carrying it to the server
    std::string Name() const override { return GetString(type); }

protected:
    virtual void OnReceiveResponse(const ResponseWrapper& response) = 0;

private:
    friend class GameRequestManager;
    enum class Repeat { No, UntilAnswered, UntilAborted }; // after each interval
    void Start(Repeat newRepeat, float newInterval, float newTimeout);
    void SendImmediate();
    void Update(); // each frame while there is a connection: sends it again, or tells that it has timed out
    bool IsAnsweredBy(const ResponseWrapper& response) const;
    void ReceiveResponse(const ResponseWrapper& response);
    double SecondsUnderWay() const; // how long a slow line takes to carry it

    const EMessageType type;
    const int requestId;
    const std::string frameEnd;
    std::function<void(IBattleRequest&)> timedOut;
    bool requesting = false; // else it rests
    Repeat repeat = Repeat::No;
    float interval = 0, timeout = 0; // no timeout if that is 0 or less
    double lastSend = 0;
    std::optional<double> waitingSince; // for an answer; empty once there is one
};

template <class Reply> class GameRequestBase : public IBattleRequest {
public:
    using Callback = std::function<void(EErrorCode, const std::optional<Reply>&)>;

    // `throwRecord` is packed, and in Base64.
    template <class Request>
    GameRequestBase(EMessageType type, const Request& data, const std::string& throwRecord = {})
        : IBattleRequest(type, MatchPayload(data), throwRecord) {}

    GameRequestBase& OnResponse(Callback callback) {
        responded = std::move(callback);
        return *this;
    }
    // What a success changes for the whole game, before the callback above. Only set while it is made.
    GameRequestBase& OnSuccess(std::function<void(const Reply&)> change) {
        succeeded = std::move(change);
        return *this;
    }

private:
    void OnReceiveResponse(const ResponseWrapper& response) final {
        const auto reply = NetMsgHelper::GetResponseData<Reply>(response);
        if (response.status == EErrorCode::None && reply && succeeded)
            engine::RunGuarded("match server's reply", [&] { succeeded(*reply); });
        if (auto callback = responded) callback(response.status, reply); // a copy, as it may set another one
    }

    Callback responded;
    std::function<void(const Reply&)> succeeded;
};

}
