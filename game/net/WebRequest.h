// One request to the game server. Some kinds are sent again and again, see ERequestType. Where there is no
// line to the server, a request is tried again for some seconds before it fails.
#pragma once
#include "common/records/Envelopes.h"
#include "common/wire/NetMsgHelper.h"
#include "engine/net/Http.h"
#include "game/net/IRequest.h"

#include <functional>

namespace game {

enum class ERequestMethod { GET, POST };
// `Once` fails at the server's first error, the others after so many in a row as ErrorRetryCount says.
enum class ERequestType {
    Once,
    HaltOnceReceived, // sent again after each interval until there is an answer other than WaitingResult
    HaltByUser,       // a poll: sent again until it is aborted, but not while a match is played
};

// Called with the server's answer. There is no reply if that had none, or if none came. `info` is for the
// log.
template <class Reply> using ReplyHandler =
    std::function<void(EErrorCode, const std::optional<Reply>&, const std::string& info)>;

class IGameRequest : public IRequest {
public:
    IGameRequest(std::string url, std::string json);

    // ---- before it is sent
    IGameRequest& RequestMethod(ERequestMethod value) { return Set(method, value); }
    IGameRequest& RequestType(ERequestType value) { return Set(type, value); }
    IGameRequest& RequestInterval(int seconds) { return Set(interval, seconds); }
    IGameRequest& RequestTimeout(int seconds) { return Set(timeout, seconds); } // of a poll without answers
    IGameRequest& ErrorRetryCount(int failures) { return Set(retryCount, failures); }
    IGameRequest& Encrypt(bool value) { return Set(encrypt, value); }
    IGameRequest& Untiring() { return Set(isUntiring, true); } // it tells of failures, but goes on
    IGameRequest& SetRequestHeader(const std::string& name, std::string value);
    IGameRequest& AppendThrowData(std::string text) { return Set(throwData, std::move(text)); }
    // Called in place of the callback if the game restarts before there is an answer.
    IGameRequest& IfLeft(std::function<void()> action) { return Set(left, std::move(action)); }

    IGameRequest* SendRequest(); // once; the WebRequestManager's next update sends it
    void Abort() override { state = State::Ended; }

    const std::string& url() const { return address; }
    bool Requesting() const override { return state == State::Sent; }
    std::string Name() const override { return address; }
    void SetNumber(int number) override { requestId = number; }

protected:
    // Keeps the reply for CallHandler, and gives its status: DeserializeFailed if the text is no reply.
    virtual EErrorCode ReadReply(const std::string& text) = 0;
    virtual void CallHandler(EErrorCode code, bool hasReply, const std::string& info) = 0;

private:
    friend class WebRequestManager;
    template <class T> IGameRequest& Set(T& setting, T value) {
        setting = value;
        return *this;
    }

    // ---- for WebRequestManager. `msgId` is the number of one try to send the request.
    bool IsPoll() const { return type == ERequestType::HaltByUser; }
    void Pause(bool pause);
    bool IsDue() const;
    engine::HttpRequest NewTransfer(int msgId);
    void HandleResponse(int msgId, const engine::HttpReply& reply);

    void Pack();
    std::string Body(int msgId) const;
    engine::HttpHeaders AllHeaders() const;
    void HandleReply(int msgId, const std::string& body);
    void HandleError(int msgId, const engine::HttpReply& reply);
    bool IsTimedOut() const;
    void Fail(EErrorCode code, const std::string& text);
    void LogReply(int msgId, EErrorCode code, const std::string& text) const;

    std::string json; // what is asked
    std::string address;
    ERequestMethod method = ERequestMethod::POST;
    ERequestType type = ERequestType::Once;
    int interval = 1, timeout = 30, retryCount = 5;
    bool encrypt = true, isUntiring = false;
    engine::HttpHeaders headers{{"content-type", "application/json"}};
    std::string throwData; // a packed throw record, as Base64

    int requestId;    // see SetNumber
    std::string data; // `json` as it travels; packed when it is sent for the first time
    enum class State { New, Sent, Ended } state = State::New;
    bool isLost = false; // the line has lost it, so that it goes out again, whatever its type
    int failures = 0;    // one after the other
    std::function<void()> left;
    std::optional<double> lastSend, pausedSince; // in real time
    double lastAnswer = 0;                       // or when it began
};

template <class Request, class Reply> class WebRequest final : public IGameRequest {
public:
    WebRequest(std::string url, const Request& data, ReplyHandler<Reply> handler)
        : IGameRequest(std::move(url), NetMsgHelper::Serialize(data)), handler(std::move(handler)) {}

private:
    EErrorCode ReadReply(const std::string& text) override {
        auto reply = NetMsgHelper::Deserialize<ServerMsg<Reply>>(text);
        if (!reply) return EErrorCode::DeserializeFailed;
        response = std::move(reply->data);
        return reply->status;
    }
    void CallHandler(EErrorCode code, bool hasReply, const std::string& info) override {
        if (handler) handler(code, hasReply ? response : std::nullopt, info);
    }

    ReplyHandler<Reply> handler;
    std::optional<Reply> response;
};

}
