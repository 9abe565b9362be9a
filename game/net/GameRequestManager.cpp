#include "game/net/GameRequestManager.h"

#include "common/wire/PlainFrames.h"
#include "engine/base/Clock.h"
#include "game/core/log/GameLog.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameState.h"
#include "game/net/Line.h"
#include "game/net/Session.h"

using engine::Clock::RealTime;

namespace game {

namespace {
constexpr const char* kSocketLog = "WebSocket";
constexpr float kRetrySeconds = 2;
constexpr double kReadingSeconds = 0.02;      // in each frame, at most
constexpr std::size_t kMostUnread = 16 << 20; // bytes
}

void GameRequestManager::EstablishConnection(std::function<void(bool)> callback) {
    const bool isUnderWay = state == State::Connecting || isEndUntold;
    if (!isUnderWay) {
        if (IsConnectOpen()) {
            if (callback) callback(true);
            return;
        }
        Connect();
    }
    if (callback) connected.push_back(std::move(callback));
}

void GameRequestManager::Connect() {
    Disconnect();
    state = State::Connecting;
    heardAt = RealTime();
    GameLog::Log(kSocketLog, "Connecting to", Session::MatchServer());
    socket = engine::Transport::Current().Open(
        Session::MatchServer(), Session::Headers(),
        {.opened = Guarded(this, &GameRequestManager::OnOpened),
         .received = Guarded(this, [this](std::string text) { received.push_back(std::move(text)); }),
         .closed = Guarded(this, &GameRequestManager::OnClosed)});
}

void GameRequestManager::OnOpened() {
    state = State::Open;
    isEndUntold = true;
}

void GameRequestManager::OnClosed(const std::string& reason) {
    GameLog::Log(kSocketLog, "Connection close", reason);
    if (state == State::Connecting) isEndUntold = true;
    state = State::Lost;
    isLossUntold = true;
    secondsSinceLost = 0;
    Session::findServer();
}

bool GameRequestManager::SeemsToWork() const {
    if (!connectionAlive()) return false;
    constexpr double kSilence = 5; // seconds
    const auto isUnderWay = [](auto& request) { return request->IsUnderWay(); };
    return RealTime() < heardAt + kSilence || std::ranges::any_of(requests, isUnderWay);
}

void GameRequestManager::Reconnect(std::function<void(bool)> callback) {
    Disconnect();
    EstablishConnection(std::move(callback));
}

void GameRequestManager::Disconnect() {
    socket.reset();
    connected.clear();
    state = State::None;
    isEndUntold = false;
    isLossUntold = false;
}

void GameRequestManager::InitiativeDisConnect() {
    for (auto& request : requests) request->Abort();
    Disconnect();
}

void GameRequestManager::SendGameRequest(std::shared_ptr<IBattleRequest> request) {
    if (IsConnectOpen()) {
        GameLog::Log(kSocketLog, "======>>>>", request->Name(), request->requestId);
        socket->Send(MatchFrame(request->type, Session::NewNumber(), request->frameEnd));
    }
    if (std::ranges::find(requests, request) == requests.end()) requests.push_back(std::move(request));
}

void GameRequestManager::SendOnce(EMessageType type, const std::string& data) {
    const int number = Session::NewNumber();
    if (IsConnectOpen()) socket->Send(MatchFrame(type, number, MatchFrameEnd(number, data)));
}

// ---- each frame

// Whatever is called from here on may end this manager, connect anew, and start or abort requests. After its
// end there is neither a connection nor an attempt, and its memory stays until the frame is over.

void GameRequestManager::Update() {
    UpdateRequests();
    TellLoss();
    RetryInLobby();
    TellHowAttemptEnded();
    ReadReceived();
    CloseIfFlooded();
    std::erase_if(requests, [](auto& request) { return !request->requesting; });
}

void GameRequestManager::UpdateRequests() {
    for (auto& request : std::vector(requests))
        if (IsAlive() && socket && request->requesting)
            engine::RunGuarded("match request", [&] { request->Update(); });
}

void GameRequestManager::TellLoss() {
    if (!isLossUntold) return;
    isLossUntold = false;
    SignalMgr::Raise<EGameEvent::ConnectionError>();
}

void GameRequestManager::RetryInLobby() {
    const bool isInLobby = IsGameState(EGameState::Running);
    if (state != State::Lost || isEndUntold || isRetriedByCaller || !isInLobby) return;
    secondsSinceLost += engine::Clock::RealDelta();
    if (secondsSinceLost >= kRetrySeconds) Reconnect();
}

void GameRequestManager::TellHowAttemptEnded() {
    if (!isEndUntold) return;
    isEndUntold = false;
    const bool isOpen = IsConnectOpen();
    heardAt = RealTime();
    for (auto& request : std::vector(requests))
        if (isOpen && request->IsWaiting()) request->ContinueRequest();
    for (auto& callback : std::exchange(connected, {}))
        engine::RunGuarded("connection", [&] { callback(isOpen); });
    SignalMgr::Raise<EGameEvent::OnConnectionOpen>();
}

void GameRequestManager::ReadReceived() {
    const double end = RealTime() + kReadingSeconds;
    while (IsAlive() && !received.empty() && RealTime() < end) {
        const std::string text = std::move(received.front());
        received.pop_front();
        engine::RunGuarded("frame", [&] { Read(text); });
    }
}

void GameRequestManager::Read(const std::string& text) {
    Line::arrived++;
    heardAt = RealTime();
    const auto response = NetMsgHelper::Deserialize<ResponseWrapper>(NetMsgHelper::FromPlainFrame(text));
    if (!response) return;
    const bool comesOften = response->action == GetString(EMessageType::BallOperation);
    if (!comesOften)
        GameLog::Log(kSocketLog, "<<<<======", response->action, response->requestId,
                     NameOf(response->status));
    onMessage.Raise(*response);
    // By index, since callbacks may add requests. Those are offered the message too.
    for (std::size_t i = 0; i < requests.size() && IsAlive(); i++) {
        const std::shared_ptr<IBattleRequest> request = requests[i];
        if (request->IsAnsweredBy(*response))
            engine::RunGuarded("match reply", [&] { request->ReceiveResponse(*response); });
    }
}

// Else a server that sends without end would use up the memory.
void GameRequestManager::CloseIfFlooded() {
    std::size_t unread = 0;
    for (const std::string& text : received) unread += text.size();
    if (!socket || unread <= kMostUnread) return;
    received.clear();
    socket.reset();
    OnClosed("the server says more than can be read");
}

}
