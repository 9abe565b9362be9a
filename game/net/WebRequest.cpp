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
constexpr double kLinePatience = 10; // without a line, before a request fails
constexpr std::uint64_t kLargestReply = 8 << 20;

// What is asked for again has to say the same as the first time, or else it counts as something new: clocks
// go on meanwhile, and windows change.
const std::string& FirstOf(int requestId, const std::string& json) {
    constexpr std::size_t kKept = 100; // far more than can still wait for an answer
    static std::deque<std::pair<int, std::string>> sent;
    const auto first = std::ranges::find(sent, requestId, &std::pair<int, std::string>::first);
    if (first != sent.end()) return first->second;
    if (sent.size() == kKept) sent.pop_front();
    return sent.emplace_back(requestId, json).second;
}

}

IGameRequest::IGameRequest(std::string url, std::string json)
    : json(std::move(json)), address(std::move(url)), requestId(Session::NewNumber()) {}

IGameRequest& IGameRequest::SetRequestHeader(const std::string& name, std::string value) {
    std::erase_if(headers, [&](auto& header) { return header.first == name; });
    headers.emplace_back(name, std::move(value));
    return *this;
}

IGameRequest& IGameRequest::AppendThrowData(std::string text) {
    throwData = std::move(text);
    return *this;
}

IGameRequest* IGameRequest::SendRequest() {
    isSent = true;
    lastAnswer = RealTime();
    return this;
}

void IGameRequest::Abort() { isAborted = true; }

void IGameRequest::Pause(bool pause) {
    if (pause == (pausedSince >= 0)) return;
    if (!pause) lastAnswer += RealTime() - std::max(pausedSince, lastAnswer); // time-outs leave it out
    pausedSince = pause ? RealTime() : -1;
}

bool IGameRequest::IsDue() const {
    if (isAborted || pausedSince >= 0) return false;
    return lastSend < 0 || ((type != ERequestType::Once || isLost) && RealTime() - lastSend > interval);
}

engine::HttpRequest IGameRequest::NewTransfer(int msgId) {
    if (address.empty()) throw engine::Fault("a request without an address");
    const bool isFirst = data.empty();
    if (isFirst && !IsPoll() && !isCasual) json = FirstOf(requestId, json);
    if (isFirst) data = encrypt ? '"' + NetMsgHelper::GetEncryptedData(json) + '"' : json;
    if (!IsPoll() || WebRequestManager::heartLog)
        GameLog::Log(kWebLog, Concat("Ready request url: ", address, " msgId: ", msgId,
                                     " requestId: ", requestId, "\n", isFirst ? HideSecrets(json) : ""));

    std::string body = Concat("{\"data\":", data, ",\"msgId\":", msgId, ",\"requestId\":", requestId);
    if (!throwData.empty()) body += ",\"extraData\":\"" + throwData + '"';
    engine::HttpRequest request{.url = Session::WithKey(address),
                                .method = method == ERequestMethod::GET ? "GET" : "POST",
                                .headers = headers,
                                .body = body + '}',
                                .timeout = kTransferSeconds,
                                .sizeLimit = kLargestReply,
                                .mayRepeat = true}; // by its requestId
    for (auto& header : Session::Headers())
        if (std::ranges::find(headers, header.first, &std::pair<std::string, std::string>::first) ==
            headers.end())
            request.headers.push_back(std::move(header));
    lastSend = RealTime();
    isLost = false;
    return request;
}

// Polls go on anyway, and tell how it is.
bool IGameRequest::WaitsForLine(const engine::HttpReply& reply) const {
    return reply.isNetworkError && !IsPoll() && RealTime() - lastAnswer < kLinePatience;
}

void IGameRequest::HandleResponse(int msgId, const engine::HttpReply& reply) {
    if (isAborted) return;
    if (reply.isNetworkError) Session::findServer();
    Session::hasOtherKey = reply.hasOtherKey;
    if (!reply.IsOk()) {
        const std::string text =
            engine::Format("networkErr:{0} httpError:{1} error:{2} responseCode:{3} country:{4}",
                           reply.isNetworkError ? "True" : "False", reply.isHttpError ? "True" : "False",
                           reply.error, std::to_string(reply.status), SysInfo::country);
        isLost = WaitsForLine(reply);
        if (isLost) return LogReply(msgId, EErrorCode::NetworkError, text);
        if (reply.isNetworkError && !IsPoll()) failures = retryCount; // it has waited long enough
        return HandleFailure(msgId, text);
    }

    const std::string text = encrypt ? NetMsgHelper::GetDecryptedData(reply.body) : reply.body;
    failures = 0;
    lastAnswer = RealTime();
    Line::arrived++;
    const EErrorCode code = ReadReply(text);
    if (code == EErrorCode::WaitingResult && type != ERequestType::Once) return;
    if (!IsPoll()) Abort();
    const std::string shown = HideSecrets(text);
    if (!IsPoll() || code != EErrorCode::None || WebRequestManager::heartLog) LogReply(msgId, code, shown);
    Session::Answering answering(IsPoll() ? 0 : requestId, code == EErrorCode::DeserializeFailed);
    CallHandler(code, true, address + "\n" + shown);
}

void IGameRequest::HandleFailure(int msgId, const std::string& text) {
    LogReply(msgId, EErrorCode::NetworkError, text);
    EErrorCode code = EErrorCode::NetworkError;
    if (type != ERequestType::Once && ++failures < retryCount) {
        const double now = pausedSince < 0 ? RealTime() : pausedSince;
        if (!IsPoll() || timeout < 1 || now - lastAnswer < timeout) return; // it is sent again
        code = EErrorCode::RequestTimeout;
    }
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
