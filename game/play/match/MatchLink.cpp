#include "game/play/match/MatchLink.h"

#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/GameRequestManager.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

void MatchLink::Start() {
    isWatching = true;
    connectionError = SignalMgr::Subscribe<EGameEvent::ConnectionError>(this, &MatchLink::ConnectionLost);
    if (!Module<GameRequestManager>::Instance()->IsConnectOpen()) ConnectionLost();
}

void MatchLink::Stop() {
    isWatching = false;
    connectionError.Reset();
    for (auto& request : std::exchange(waiting, {}))
        if (auto open = request.lock()) open->Abort(); // else the next match would send them
    timedOut.clear();
    syncRequest.reset();
    reconnecting.reset();
}

void MatchLink::Watch(const std::shared_ptr<IBattleRequest>& request) {
    request->OnTimeout(Guarded(this, [this](IBattleRequest& late) { MatchPlayError(&late); }));
    std::erase_if(waiting, [](auto& other) { return other.expired(); });
    waiting.push_back(request);
}

void MatchLink::Send(const std::shared_ptr<IBattleRequest>& request, float interval) {
    Watch(request);
    request->SendContinously(interval);
}

void MatchLink::SendUntilManualAbort(const std::shared_ptr<IBattleRequest>& request, float interval) {
    Watch(request);
    request->SendUntilManualAbort(interval);
}

void MatchLink::ConnectionLost() {
    if (!showingNetError) GameLog::LogError("Connect lost");
    Ask(LocalizeKey::connectionLost(), false);
}

void MatchLink::MatchPlayError(IBattleRequest* request) {
    const auto isKnown = [&](auto& other) { return other.lock().get() == request; };
    if (request && std::ranges::none_of(waiting, isKnown)) waiting.push_back(request->weak_from_this());
    if (request) timedOut.push_back(request->shared_from_this());
    if (!showingNetError) GameLog::LogError("Match play error");
    Ask(GameUtil::TroubleText(EErrorCode::RequestTimeout), true);
}

void MatchLink::Ask(const std::string& text, bool playOnAtOnce) {
    if (!isWatching || showingNetError) return;
    showingNetError = paused = true;
    UIManager::Instance().HideLoading();
    const auto answered = [this](auto next) {
        return Guarded(this, [this, next] {
            showingNetError = false;
            if (isWatching) next();
        });
    };
    UIManager::Instance().ShowCommonPopup("", text, LocalizeKey::retry(), LocalizeKey::disconnectedRelogin(),
                                          answered([this, playOnAtOnce] { TryReconnect(playOnAtOnce); }),
                                          answered(&GameFramework::ReloadGame),
                                          answered([this, text, playOnAtOnce] { Ask(text, playOnAtOnce); }));
}

void MatchLink::TryReconnect(bool playOnAtOnce) {
    reconnecting = UIManager::Instance().ShowLoading();
    Module<GameRequestManager>::Instance()->Reconnect(
        Guarded(this, [this, playOnAtOnce](bool isOpen) { OnReconnect(isOpen, playOnAtOnce); }));
}

void MatchLink::OnReconnect(bool isOpen, bool playOnAtOnce) {
    reconnecting.reset();
    if (!isOpen) return ConnectionLost();
    for (auto& request : std::exchange(waiting, {}))
        if (auto held = request.lock()) {
            held->ContinueRequest();
            waiting.push_back(held);
        }
    timedOut.clear();
    if (playOnAtOnce) paused = false;
    SyncMatchDataRequest();
}

void MatchLink::SyncMatchDataRequest() {
    if (match.currentRound == 0) { // it hasn't begun
        paused = false;
        return;
    }
    syncRequest = BattleRequests::SyncMatchData(match.Turn());
    syncRequest->OnResponse(
        Guarded(this, [this](EErrorCode code, const std::optional<SyncMatchDataResponseData>& data) {
            syncRequest.reset();
            if (code != EErrorCode::None) return match.HandleStatus(code);
            // The server may be a tie ahead of what is still being shown here: each side counts for itself.
            if (data) GameLog::Log("answer to the sync", data->relayCount);
            paused = false;
        }));
    Send(syncRequest, 2);
}

}
