// One request to the match server, as BattleRequests.h makes them. Whoever has made it keeps it for as long
// as it may be sent again; times are game time.
#pragma once
#include "common/records/MatchFrames.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/base/Guard.h"
#include "game/net/IRequest.h"
#include "game/net/Session.h"

#include <functional>
#include <memory>

namespace game {

// What a frame carries.
template <class T> std::string MatchPayload(const T& data) {
    return Session::encrypt ? NetMsgHelper::SerializeAndEncrypt(data) : NetMsgHelper::Serialize(data);
}

class IBattleRequest : public IRequest, public std::enable_shared_from_this<IBattleRequest> {
public:
    static constexpr float DEFAULT_TIMEOUT = 30;

    // `data` as a frame carries it.
    IBattleRequest(EMessageType type, const std::string& data, const std::string& throwRecord);

    IBattleRequest& OnTimeout(std::function<void(IBattleRequest&)> callback);

    // ---- until it is answered
    void Send(float timeout = DEFAULT_TIMEOUT);
    void SendContinously(float interval, float timeout = DEFAULT_TIMEOUT); // again each interval
    void SendIgnoreResponse();                                             // however long that takes
    // ---- until it is aborted, whatever is answered
    void SendUntilManualAbort(float interval, float timeout = DEFAULT_TIMEOUT);
    // ---- after a time-out or on a new connection: in the same way
    void ContinueRequest();

    void Abort(); // nothing is called back any more
    bool Requesting() const override { return requesting; }
    bool IsWaiting() const { return requesting && waitingSince >= 0; } // for an answer
    bool IsUnderWay() const; // a slow line may still be carrying it to the server
    std::string Name() const override { return GetString(type); }

protected:
    virtual void OnReceiveResponse(const ResponseWrapper& response) = 0;

private:
    friend class GameRequestManager;
    void Start(float sendInterval, float waitTimeout, bool again, bool keep);
    void SendImmediate();
    void Update();
    bool IsAnsweredBy(const ResponseWrapper& response) const;
    void ReceiveResponse(const ResponseWrapper& response);
    std::string NextFrame() const;
    double SecondsUnderWay() const; // at most

    const EMessageType type;
    const int requestId;
    std::string frameEnd; // all that stays the same each time
    std::function<void(IBattleRequest&)> timedOut;
    bool requesting = false, continously = false, manualAbort = false;
    float interval = 0, timeout = 0;
    double lastSend = 0, waitingSince = -1; // -1: for nothing
};

template <class Reply> class GameRequestBase : public IBattleRequest {
public:
    using Callback = std::function<void(EErrorCode, const std::optional<Reply>&)>;

    // `throwRecord` is Base64.
    template <class Request>
    GameRequestBase(EMessageType type, const Request& data, const std::string& throwRecord = {})
        : IBattleRequest(type, MatchPayload(data), throwRecord) {}

    GameRequestBase& OnResponse(Callback callback) {
        responded = std::move(callback);
        return *this;
    }
    // What a success changes for everybody, before that.
    GameRequestBase& OnSuccess(std::function<void(const Reply&)> change) {
        succeeded = std::move(change);
        return *this;
    }

private:
    void OnReceiveResponse(const ResponseWrapper& response) final {
        const auto reply = NetMsgHelper::GetResponseData<Reply>(response);
        if (response.status == EErrorCode::None && reply && succeeded)
            engine::RunGuarded("match server's reply", [&] { succeeded(*reply); });
        if (auto callback = responded) callback(response.status, reply);
    }

    Callback responded;
    std::function<void(const Reply&)> succeeded;
};

}
