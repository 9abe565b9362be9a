#include "game/net/BattleRequest.h"

#include "common/wire/PlainFrames.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "game/net/GameRequestManager.h"
#include "game/net/Session.h"

using engine::Clock::GameTime;

namespace game {

std::string MatchFrameEnd(int requestId, const std::string& data, const std::string& throwRecord) {
    std::string end =
        engine::Concat(",\"requestId\":", requestId, ",\"data\":", NetMsgHelper::FrameData(data));
    if (!throwRecord.empty()) end += ",\"extraData\":\"" + throwRecord + '"';
    return end + '}';
}

std::string MatchFrame(EMessageType type, int msgId, const std::string& end) {
    return engine::Concat("{\"action\":\"", GetString(type), "\",\"msgId\":", msgId, end);
}

IBattleRequest::IBattleRequest(EMessageType type, const std::string& data, const std::string& throwRecord)
    : type(type), requestId(Session::NewNumber()), frameEnd(MatchFrameEnd(requestId, data, throwRecord)) {}

void IBattleRequest::Start(Repeat newRepeat, float newInterval, float newTimeout) {
    constexpr float kShortestInterval = 1;
    repeat = newRepeat;
    interval = std::max(newInterval, kShortestInterval);
    timeout = newTimeout;
    ContinueRequest();
}

void IBattleRequest::ContinueRequest() {
    waitingSince = GameTime();
    SendImmediate();
}

void IBattleRequest::SendImmediate() {
    requesting = true;
    lastSend = GameTime();
    if (!waitingSince) waitingSince = lastSend;
    MatchConnection().SendGameRequest(shared_from_this());
}

double IBattleRequest::SecondsUnderWay() const { return double(frameEnd.size()) / kSlowLine; }
bool IBattleRequest::IsUnderWay() const {
    return IsWaiting() && GameTime() - *waitingSince < SecondsUnderWay();
}

void IBattleRequest::Update() {
    const double underWay = SecondsUnderWay();
    const bool isDue = GameTime() - lastSend >= std::max<double>(interval, underWay);
    if (repeat != Repeat::No && isDue) SendImmediate();
    if (!waitingSince || timeout <= 0 || GameTime() - *waitingSince < timeout + underWay) return;
    requesting = false;
    if (const auto callback = timedOut) callback(*this); // a copy, as it may set another one
}

bool IBattleRequest::IsAnsweredBy(const ResponseWrapper& response) const {
    constexpr int kAll = -1; // answers every open request of this type
    const bool isMeant = response.requestId == requestId || response.requestId == kAll;
    return requesting && response.action == GetString(type) && isMeant;
}

void IBattleRequest::ReceiveResponse(const ResponseWrapper& response) {
    waitingSince.reset();
    // The match has no result yet: a request that is repeated goes on until it has one. For RoundEnter this
    // status is an answer like others.
    const bool isTooEarly =
        response.status == EErrorCode::MatchResultNotFinish && type != EMessageType::RoundEnter;
    if (repeat != Repeat::No && isTooEarly) return;
    requesting = repeat == Repeat::UntilAborted;
    OnReceiveResponse(response);
}

}
