#include "game/net/GameRequestManager.h"

#include "common/wire/PlainFrames.h"
#include "engine/base/Clock.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameState.h"
#include "game/net/Line.h"
#include "game/net/Session.h"

namespace game {

namespace {
constexpr const char* kSocketLog = "WebSocket";
constexpr float kRetrySeconds = 2;
constexpr double kLongest = 0.02;              // seconds of a frame, for what has arrived
constexpr std::size_t kMostWaiting = 16 << 20; // bytes
}

void GameRequestManager::EstablishConnection(std::function<void(bool)> callback) {
    if (!isConnecting && IsConnectOpen()) {
        if (callback) callback(true);
        return;
    }
    if (!isConnecting) Connect();
    if (callback) connected.push_back(std::move(callback));
}

void GameRequestManager::Connect() {
    Disconnect();
    isConnecting = true;
    heardAt = engine::Clock::RealTime();
    GameLog::Log(kSocketLog, "Connecting to", Session::MatchServer());
    socket = engine::Transport::Current().Open(
        Session::MatchServer(), Session::Headers(),
        {.opened = Guarded(this, [this] { hasEnded = true; }),
         .received = Guarded(this, [this](std::string text) { received.push_back(std::move(text)); }),
         .closed = Guarded(this, &GameRequestManager::OnClosed)});
}

bool GameRequestManager::IsMoving() const {
    constexpr double kSilence = 5; // seconds
    const auto isUnderWay = [](auto& request) { return request->IsUnderWay(); };
    return connectionAlive() &&
           (engine::Clock::RealTime() < heardAt + kSilence || std::ranges::any_of(requests, isUnderWay));
}

void GameRequestManager::Reconnect(std::function<void(bool)> callback) {
    Disconnect();
    EstablishConnection(std::move(callback));
}

void GameRequestManager::Disconnect() {
    socket.reset();
    connected.clear();
    isConnecting = hasEnded = isLost = false;
    errors = 0; // nobody asks about that one any more
}

void GameRequestManager::InitiativeDisConnect() {
    for (auto& request : requests) request->Abort();
    Disconnect();
}

void GameRequestManager::OnClosed(const std::string& reason) {
    GameLog::Log(kSocketLog, "Connection close", reason);
    hasEnded = isLost = true;
    errors++;
    lostTime = 0;
    Session::findServer();
}

void GameRequestManager::SendGameRequest(std::shared_ptr<IBattleRequest> request) {
    if (IsConnectOpen()) {
        GameLog::Log(kSocketLog, "======>>>>", request->Name(), request->requestId);
        socket->Send(request->NextFrame());
    }
    if (std::ranges::find(requests, request) == requests.end()) requests.push_back(std::move(request));
}

void GameRequestManager::SendOnce(EMessageType type, const std::string& data) {
    const int number = Session::NewNumber();
    if (IsConnectOpen())
        socket->Send(engine::Concat("{\"action\":\"", GetString(type), "\",\"msgId\":", number,
                                    ",\"requestId\":", number, ",\"data\":", NetMsgHelper::FrameData(data),
                                    '}'));
}

// Whatever is called from here on may end this manager, connect anew, and start or abort requests.
void GameRequestManager::Update() {
    UpdateRequests();
    TellErrors();
    RetryInLobby();
    EndAttempt();
    const double end = engine::Clock::RealTime() + kLongest;
    while (IsAlive() && !received.empty() && engine::Clock::RealTime() < end) {
        const std::string text = std::move(received.front());
        received.pop_front();
        engine::RunGuarded("frame", [&] { Receive(text); });
    }
    std::size_t left = 0;
    for (const std::string& text : received) left += text.size();
    if (IsAlive() && left > kMostWaiting) {
        received.clear();
        socket.reset();
        OnClosed("the server says more than can be read");
    }
    std::erase_if(requests, [](auto& request) { return !request->requesting; });
}

void GameRequestManager::UpdateRequests() {
    for (auto& request : std::vector(requests))
        if (IsAlive() && socket && request->requesting)
            engine::RunGuarded("match request", [&] { request->Update(); });
}

void GameRequestManager::TellErrors() {
    for (int count = std::exchange(errors, 0); count > 0; count--)
        SignalMgr::Raise<EGameEvent::ConnectionError>();
}

void GameRequestManager::RetryInLobby() {
    if (!isLost || isConnecting || retriesCaller || !IsGameState(EGameState::Running)) return;
    lostTime += engine::Clock::RealDelta();
    if (lostTime >= kRetrySeconds) Reconnect();
}

void GameRequestManager::EndAttempt() {
    if (!isConnecting || !hasEnded) return;
    isConnecting = false;
    const bool isOpen = IsConnectOpen();
    heardAt = engine::Clock::RealTime();
    if (isOpen) SendWaiting();
    for (auto& callback : std::exchange(connected, {}))
        engine::RunGuarded("connection", [&] { callback(isOpen); });
    SignalMgr::Raise<EGameEvent::OnConnectionOpen>();
}

void GameRequestManager::SendWaiting() {
    for (auto& request : std::vector(requests))
        if (request->IsWaiting()) request->ContinueRequest();
}

void GameRequestManager::Receive(const std::string& text) {
    Line::arrived++;
    heardAt = engine::Clock::RealTime();
    const auto response = NetMsgHelper::Deserialize<ResponseWrapper>(NetMsgHelper::FromPlainFrame(text));
    if (!response) return;
    if (response->action != GetString(EMessageType::BallOperation))
        GameLog::Log(kSocketLog, "<<<<======", response->action, response->requestId,
                     NameOf(response->status));
    onMessage.Raise(*response);
    // One that a callback adds is offered the frame too.
    for (std::size_t i = 0; i < requests.size() && IsAlive(); i++)
        if (auto request = requests[i]; request->IsAnsweredBy(*response))
            engine::RunGuarded("match reply", [&] { request->ReceiveResponse(*response); });
}

}
