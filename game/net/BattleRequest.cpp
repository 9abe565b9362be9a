#include "game/net/BattleRequest.h"

#include "common/wire/PlainFrames.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "game/core/service/Module.h"
#include "game/net/GameRequestManager.h"
#include "game/net/Session.h"

using engine::Clock::GameTime;

namespace game {

IBattleRequest::IBattleRequest(EMessageType type, const std::string& data, const std::string& throwRecord)
    : type(type), requestId(Session::NewNumber()) {
    frameEnd = engine::Concat(",\"requestId\":", requestId, ",\"data\":", NetMsgHelper::FrameData(data));
    if (!throwRecord.empty()) frameEnd += ",\"extraData\":\"" + throwRecord + '"';
    frameEnd += '}';
}

IBattleRequest& IBattleRequest::OnTimeout(std::function<void(IBattleRequest&)> callback) {
    timedOut = std::move(callback);
    return *this;
}

void IBattleRequest::Send(float timeout) { Start(0, timeout, false, false); }
void IBattleRequest::SendContinously(float interval, float timeout) { Start(interval, timeout, true, false); }
void IBattleRequest::SendIgnoreResponse() { Start(0, -1, false, false); }
void IBattleRequest::SendUntilManualAbort(float interval, float timeout) {
    Start(interval, timeout, true, true);
}

void IBattleRequest::Start(float sendInterval, float waitTimeout, bool again, bool keep) {
    interval = std::max(sendInterval, 1.f);
    timeout = waitTimeout;
    continously = again;
    manualAbort = keep;
    ContinueRequest();
}

void IBattleRequest::ContinueRequest() {
    waitingSince = GameTime();
    SendImmediate();
}

void IBattleRequest::SendImmediate() {
    requesting = true;
    lastSend = GameTime();
    if (waitingSince < 0) waitingSince = lastSend;
    Module<GameRequestManager>::Instance()->SendGameRequest(shared_from_this());
}

void IBattleRequest::Abort() { requesting = false; }

double IBattleRequest::SecondsUnderWay() const { return double(frameEnd.size()) / kSlowLine; }
bool IBattleRequest::IsUnderWay() const {
    return IsWaiting() && GameTime() - waitingSince < SecondsUnderWay();
}

void IBattleRequest::Update() {
    const double underWay = SecondsUnderWay();
    if (continously && GameTime() - lastSend >= std::max<double>(interval, underWay)) SendImmediate();
    if (waitingSince < 0 || timeout <= 0 || GameTime() - waitingSince < timeout + underWay) return;
    requesting = false;
    if (auto callback = timedOut) callback(*this);
}

bool IBattleRequest::IsAnsweredBy(const ResponseWrapper& response) const {
    return requesting && response.action == GetString(type) &&
           (response.requestId == requestId || response.requestId == -1);
}

void IBattleRequest::ReceiveResponse(const ResponseWrapper& response) {
    waitingSince = -1;
    // The match goes on: whoever asks again anyway gets the answer later. A turn begins all the same.
    if (continously && response.status == EErrorCode::MatchResultNotFinish &&
        type != EMessageType::RoundEnter)
        return;
    requesting = manualAbort;
    OnReceiveResponse(response);
}

std::string IBattleRequest::NextFrame() const {
    return engine::Concat("{\"action\":\"", GetString(type), "\",\"msgId\":", Session::NewNumber(), frameEnd);
}

}
