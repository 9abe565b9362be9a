#include "game/play/match/MatchLink.h"

#include "engine/base/Clock.h"
#include "game/api/FriendRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/net/GameRequestManager.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {
// All of them in seconds.
constexpr double kPatience = 2;     // until the player is told
constexpr double kSlowPatience = 8; // the same while a slow line still carries something
constexpr double kBetweenTries = 2; // from one attempt to connect to the next
}

void MatchLink::Start() {
    isWatching = true;
    connectionError = SignalMgr::Subscribe<EGameEvent::ConnectionError>(this, &MatchLink::ConnectionLost);
    if (!MatchConnection().IsConnectOpen()) ConnectionLost();
}

void MatchLink::Stop() {
    isWatching = false;
    connectionError.Reset();
    const auto sent = std::exchange(waiting, {});
    for (const auto& request : sent)
        if (auto open = request.lock()) open->Abort(); // else the next match would send them
    timedOut.clear();
    syncRequest.reset();
    Settle();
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

// ---- trouble, until the server has told how the match stands

void MatchLink::ConnectionLost() { HoldUp(LocalizeKey::connectionLost()); }

void MatchLink::MatchPlayError(IBattleRequest* request) {
    if (!isWatching) return;
    HoldUp(GameUtil::TroubleText(EErrorCode::RequestTimeout)); // makes `trouble`
    const auto isKnown = [&](auto& other) { return other.get() == request; };
    if (std::ranges::any_of(timedOut, isKnown))
        trouble->isStuck = true; // a new connection hasn't helped
    else if (request)
        timedOut.push_back(request->shared_from_this());
    if (MatchConnection().IsConnectOpen()) Connect();
}

void MatchLink::HoldUp(const std::string& why) {
    if (!isWatching) return;
    hold = Hold::Line;
    if (trouble) return;
    GameLog::LogError("The match is held up:", why);
    trouble = {.text = why, .asksAt = engine::Clock::RealTime() + kPatience};
}

void MatchLink::Update() {
    const bool isSynced = hold != Hold::Line;
    if (isSynced) std::erase_if(timedOut, [](auto& late) { return !late->IsWaiting(); });
    if (!trouble) return;
    if (isSynced && (!trouble->isStuck || timedOut.empty())) return Settle();
    const double now = engine::Clock::RealTime();
    if (!MatchConnection().connectionAlive() && now >= trouble->triesAt) Connect();
    if (!isAsking && now >= trouble->asksAt) AskPlayer();
}

void MatchLink::Settle() {
    trouble.reset(); // which also closes the question to the player
    loading.reset();
}

void MatchLink::AskPlayer() {
    isAsking = true;
    NetworkManager::AskWhetherSignedIn(); // who isn't any more has to sign in: no retry can help
    loading.reset();
    UIManager::Instance().HideLoading();
    const auto answered = [this](auto next) {
        return Guarded(this, [this, next] {
            isAsking = false;
            if (isWatching) next();
        });
    };
    CommonPopupWindowData question;
    question.content = trouble->text;
    question.okString = LocalizeKey::retry();
    question.noString = LocalizeKey::disconnectedRelogin();
    question.okHandler = answered([this] { Retry(); });
    question.noHandler = answered(&GameFramework::SignInAnew);
    question.closeHandler = answered([] {}); // the next update asks again if the trouble isn't over
    question.overHandler = question.closeHandler;
    question.isOver = [link = engine::Handle<MatchLink>(this)] { return !link || !link->trouble; };
    UIManager::Instance().ShowMessage(std::move(question));
}

void MatchLink::Retry() {
    if (!trouble) return; // it is over already: nobody would take the loading screen away
    const bool seemsToWork = MatchConnection().SeemsToWork(); // else a new connection is needed
    trouble->asksAt = engine::Clock::RealTime() + (seemsToWork ? kSlowPatience : kPatience);
    loading = UIManager::Instance().ShowLoading();
    if (!seemsToWork) Connect();
}

// Only while there is `trouble`.
void MatchLink::Connect() {
    trouble->triesAt = engine::Clock::RealTime() + kBetweenTries;
    MatchConnection().Reconnect(Guarded(this, &MatchLink::OnConnected));
}

void MatchLink::OnConnected(bool isOpen) {
    if (!isOpen || !isWatching) return;
    const auto all = timedOut; // a request may call back at once, and change the list
    for (const auto& late : all)
        if (!late->Requesting()) late->ContinueRequest();
    SyncMatchDataRequest();
}

void MatchLink::AskForTurn() {
    if (hold == Hold::None) hold = Hold::Answer;
    SyncMatchDataRequest();
}

void MatchLink::SyncMatchDataRequest() {
    constexpr float kInterval = 2; // seconds
    if (match.currentRound == 0) { // it hasn't begun
        hold = Hold::None;
        return;
    }
    if (syncRequest) syncRequest->Abort();
    syncRequest = BattleRequests::SyncMatchData(match.Turn());
    syncRequest->OnResponse(Guarded(this, &MatchLink::OnSynced));
    Send(syncRequest, kInterval);
}

void MatchLink::OnSynced(EErrorCode code, const std::optional<SyncMatchDataResponseData>& data) {
    syncRequest.reset();
    if (hold == Hold::Line) hold = Hold::Answer; // the line works
    if (code != EErrorCode::None) return match.end.HandleStatus(code);
    // Not taken over: after a tie, the server may be a round ahead of what is shown.
    if (data) GameLog::Log("answer to the sync", data->relayCount);
    isOpponentAway = data && data->isOpponentAway;
    mayLeave = data && data->mayLeave;
    const bool isAiming = match.IsLocalTurn() && match.TurnTime() > 0 && match.Thrown().releaseTime == 0;
    if (data && data->turnTime && isAiming) match.Timer().ResetRoundEnterTime(*data->turnTime);
    hold = Hold::None;
}

}
