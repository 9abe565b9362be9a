#include "game/net/WebRequest.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/SysInfo.h"
#include "game/net/Answering.h"
#include "game/net/HideSecrets.h"
#include "game/net/Line.h"
#include "game/net/Session.h"
#include "game/net/WebRequestManager.h"

#include <deque>

using engine::Concat;
using engine::Clock::RealTime;

namespace game {

namespace {

constexpr const char* kWebLog = "Web";
constexpr double kTransferSeconds = 30;
constexpr double kSecondsWithoutLine = 10; // then a request fails
constexpr std::uint64_t kLargestReply = 8 << 20;

// What a request with this number has said when it was first sent, or else `json`. One that is made again
// (SetNumber) has to say the same, or the server takes it for a new one; but clocks have gone on since. The
// record of a throw is the same anyway.
const std::string& FirstSent(int requestId, const std::string& json) {
    constexpr std::size_t kKept = 100; // far more than can still wait for an answer
    static std::deque<std::pair<int, std::string>> sent;
    const auto first = std::ranges::find(sent, requestId, &std::pair<int, std::string>::first);
    if (first != sent.end()) return first->second;
    if (sent.size() == kKept) sent.pop_front();
    return sent.emplace_back(requestId, json).second;
}

}

// ---- before it is sent

IGameRequest::IGameRequest(std::string url, std::string json)
    : json(std::move(json)), address(std::move(url)), requestId(Session::NewNumber()) {}

IGameRequest& IGameRequest::SetRequestHeader(const std::string& name, std::string value) {
    std::erase_if(headers, [&](auto& header) { return header.first == name; });
    headers.emplace_back(name, std::move(value));
    return *this;
}

IGameRequest* IGameRequest::SendRequest() {
    if (state == State::New) state = State::Sent;
    lastAnswer = RealTime();
    return this;
}

// ---- sending it

void IGameRequest::Pause(bool pause) {
    if (pause == pausedSince.has_value()) return;
    // The pause must not count as time without an answer.
    if (pausedSince) lastAnswer += RealTime() - std::max(*pausedSince, lastAnswer);
    pausedSince = pause ? std::optional(RealTime()) : std::nullopt;
}

bool IGameRequest::IsDue() const {
    if (pausedSince) return false;
    const bool isRepeated = type != ERequestType::Once || isLost;
    return !lastSend || (isRepeated && RealTime() - *lastSend > interval);
}

engine::HttpRequest IGameRequest::NewTransfer(int msgId) {
    if (address.empty()) throw engine::Fault("a request without an address");
    const bool isFirst = data.empty();
    if (isFirst) Pack();
    if (!IsPoll() || WebRequestManager::heartLog)
        GameLog::Log(kWebLog, Concat("Ready request url: ", address, " msgId: ", msgId,
                                     " requestId: ", requestId, "\n", isFirst ? HideSecrets(json) : ""));
    lastSend = RealTime();
    isLost = false;
    return {.url = Session::WithKey(address),
            .method = method == ERequestMethod::GET ? "GET" : "POST",
            .headers = AllHeaders(),
            .body = Body(msgId),
            .timeout = kTransferSeconds,
            .sizeLimit = kLargestReply,
            .mayRepeat = true}; // the server knows it by its requestId
}

void IGameRequest::Pack() {
    if (!IsPoll() && !isCasual) json = FirstSent(requestId, json);
    data = encrypt ? '"' + NetMsgHelper::GetEncryptedData(json) + '"' : json;
}

std::string IGameRequest::Body(int msgId) const {
    std::string body = Concat("{\"data\":", data, ",\"msgId\":", msgId, ",\"requestId\":", requestId);
    if (!throwData.empty()) body += ",\"extraData\":\"" + throwData + '"';
    return body + '}';
}

// The request's own ones take the place of the session's.
engine::HttpHeaders IGameRequest::AllHeaders() const {
    engine::HttpHeaders all = headers;
    for (const auto& header : Session::Headers()) {
        const auto hasSameName = [&](const auto& own) { return own.first == header.first; };
        if (std::ranges::none_of(headers, hasSameName)) all.push_back(header);
    }
    return all;
}

// ---- taking the answer in

// `msgId` is for the log: an earlier try's answer will do as well, and polls ask again.
void IGameRequest::HandleResponse(int msgId, const engine::HttpReply& reply) {
    if (state == State::Ended) return;
    if (reply.isNetworkError) Session::findServer();
    Session::hasOtherKey = reply.hasOtherKey;
    if (reply.IsOk())
        HandleReply(msgId, reply.body);
    else
        HandleError(msgId, reply);
}

void IGameRequest::HandleReply(int msgId, const std::string& body) {
    const std::string text = encrypt ? NetMsgHelper::GetDecryptedData(body) : body;
    failures = 0;
    lastAnswer = RealTime();
    Line::arrived++;
    const EErrorCode code = ReadReply(text);
    if (code == EErrorCode::WaitingResult && type != ERequestType::Once) return; // it is sent again
    if (!IsPoll()) Abort();
    const std::string shown = HideSecrets(text);
    if (!IsPoll() || code != EErrorCode::None || WebRequestManager::heartLog) LogReply(msgId, code, shown);
    Session::Answering answering(IsPoll() ? 0 : requestId, code == EErrorCode::DeserializeFailed);
    CallHandler(code, true, address + "\n" + shown);
}

void IGameRequest::HandleError(int msgId, const engine::HttpReply& reply) {
    const std::string text =
        engine::Format("networkErr:{0} httpError:{1} error:{2} responseCode:{3} country:{4}",
                       reply.isNetworkError ? "True" : "False", reply.isHttpError ? "True" : "False",
                       reply.error, std::to_string(reply.status), SysInfo::country);
    LogReply(msgId, EErrorCode::NetworkError, text);
    const bool hasNoLine = reply.isNetworkError && !IsPoll(); // polls go on anyway, and tell how it is
    isLost = hasNoLine && RealTime() - lastAnswer < kSecondsWithoutLine;
    if (isLost) return; // it is sent again
    failures++;
    const bool mayGoOn = type != ERequestType::Once && !hasNoLine && failures < retryCount;
    if (!mayGoOn)
        Fail(EErrorCode::NetworkError, text);
    else if (IsTimedOut())
        Fail(EErrorCode::RequestTimeout, text);
}

bool IGameRequest::IsTimedOut() const {
    return IsPoll() && timeout >= 1 && pausedSince.value_or(RealTime()) - lastAnswer >= timeout;
}

void IGameRequest::Fail(EErrorCode code, const std::string& text) {
    if (isUntiring) {
        failures = 0;
        lastAnswer = RealTime();
    } else {
        Abort();
    }
    Session::Answering answering(IsPoll() ? 0 : requestId, true);
    CallHandler(code, false, address + "\n" + text);
}

void IGameRequest::LogReply(int msgId, EErrorCode code, const std::string& text) const {
    GameLog::Log(kWebLog, Concat("Response ", address, " msgId ", msgId, " errorCode ", NameOf(code),
                                 " rawResult:\n", text));
}

}
