#include "game/net/WebRequestManager.h"

#include "engine/base/Guard.h"
#include "engine/net/Transport.h"
#include "game/core/state/GameState.h"
#include "game/net/Answering.h"
#include "game/net/Session.h"

namespace game {

void WebRequestManager::Update() {
    std::erase_if(requests, [](auto& request) { return request->state == IGameRequest::State::Ended; });
    const bool isMatch = IsGameState(EGameState::MatchPlay);
    // By index, and only those of now: a request that fails at once may start others, or end all.
    for (std::size_t i = 0, count = requests.size(); i < std::min(count, requests.size()); i++) {
        const std::shared_ptr<IGameRequest> request = requests[i];
        if (!request->Requesting()) continue;
        if (request->IsPoll()) request->Pause(isMatch);
        if (request->IsDue() && !engine::RunGuarded("request", [&] { Send(request); })) request->Abort();
    }
}

void WebRequestManager::Send(const std::shared_ptr<IGameRequest>& request) {
    if (request->address.empty()) { // the server is older, and doesn't have this route
        request->Abort();
        const Session::Answering answering(request->requestId);
        return request->CallHandler(EErrorCode::Unknow, false, "");
    }
    const int msgId = Session::NewNumber();
    const auto onReply = [waiting = std::weak_ptr(request), msgId](const engine::HttpReply& reply) {
        if (const auto alive = waiting.lock()) alive->HandleResponse(msgId, reply);
    };
    engine::Transport::Current().Send(request->NewTransfer(msgId), onReply);
}

void WebRequestManager::Answer(IGameRequest& request, const std::string& body) {
    const int msgId = Session::NewNumber();
    request.NewTransfer(msgId);
    request.HandleResponse(msgId, {.status = 200, .body = body});
}

void WebRequestManager::Dispose() {
    for (const auto& request : std::exchange(requests, {})) {
        if (!request->left || !request->Requesting() || !request->lastSend) continue;
        const Session::Answering lost(request->requestId, true);
        engine::RunGuarded("request", request->left);
    }
    Session::token.clear();
    Session::routeDict.clear();
}

}
