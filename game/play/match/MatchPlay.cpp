#include "game/play/match/MatchPlay.h"

#include "engine/base/Clock.h"
#include "game/api/MatchRoutes.h"
#include "game/core/providers/AdjustHelper.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/BackgroundTime.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/Sync.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/battle/BattleWindow.h"
#include "game/play/match/ThrowMoves.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/NetworkErrors.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

using engine::Clock::RealTime;

namespace {

// Null while the match's state isn't the current one.
BackgroundTime* Away() {
    return dynamic_cast<BackgroundTime*>(GameFramework::gameStateManager()->CurrentState());
}

// The server needs a moment to settle a match that was left.
engine::Task SyncLater() {
    co_await engine::Seconds(1);
    Sync::Ask();
}

void Stop(engine::Handle<IRequest>& request) {
    if (request) request->Abort();
    request = {};
}

}

// Here, since only this file knows both kinds of match.
NewMatchPlay* NewMatchPlay::Current() {
    if (NewMatchPlay* match = Module<NewMatchPlay>::Instance()) return match;
    return static_cast<MatchPlay*>(Module<MatchPlay>::Instance());
}

// ---- its life

void MatchPlay::Connect() {
    emojiRequest = NetworkManager::GetOpponentEmoji(
        Guarded(this, [](EErrorCode, const std::optional<GetOpponentEmojiResponse>& reply, auto&) {
            if (!reply) return;
            for (int id : reply->emojiIdList)
                SignalMgr::Raise<EGameEvent::EmojiCallBack>(id, EmojiPlayerType::Remote);
        }));
}

void MatchPlay::Dispose() {
    for (auto* request : {&delayRequest, &opponentDataRequest, &throwRequest, &resultRequest, &emojiRequest})
        Stop(*request);
    if (!end.IsOver()) NetworkManager::MatchLeave([](auto&&...) { GameFramework::RunTask(SyncLater()); });
    NewMatchPlay::Dispose();
}

void MatchPlay::Update() {
    constexpr double kPatience = 15; // seconds
    CountTimeAway();                 // first: a turn that begins now takes what is left of it
    if (!link.IsPaused()) BeginWatching();
    NewMatchPlay::Update();
    if (report.uploadAnswer || end.IsOver()) uploadAwaited.reset();
    if (uploadAwaited && !link.IsPaused() && RealTime() > *uploadAwaited + kPatience) ThrowRequestTimeout();
}

bool MatchPlay::Leave() {
    end.MatchPlayFinish(IsDecided() ? EMatchEndType::NormalEnd : EMatchEndType::LocalLeave);
    return true;
}

// ---- requests that fail

void MatchPlay::Fail(EErrorCode code, const std::string& info, std::function<void()> retry) {
    if (end.IsOver() || HandleFinalCode(code)) return;
    link.SetStopped(true);
    AskAgain(code, info, [this, retry] {
        if (end.IsOver()) return;
        link.SetStopped(false);
        retry();
    });
}

// Closing the question, such as by the back key, tries again, too: only the button leaves the match.
void MatchPlay::AskAgain(EErrorCode code, const std::string& info, std::function<void()> retry) {
    GAHelper::DesignEvent("network_error");
    GameUtil::ErrorPopupLog(code, info);
    const auto again = Guarded(this, std::move(retry));
    UIManager::Instance().ShowCommonPopup("", GameUtil::TroubleText(code), LocalizeKey::retry(),
                                          LocalizeKey::Get(LocalizeKey::LEAVE), again,
                                          Guarded(this, [this] { LeaveMatch(); }), again);
}

// ---- the player's throw

void MatchPlay::EnterTurn(ReplyHandler<RoundEnterResponseData> begun) {
    constexpr std::size_t kOffered = 3; // balls to choose from
    uploadAwaited.reset();
    RoundPlaybackData::Throw& thrown = Thrown();
    thrown.chooseBallIndexList = Match().GetCurrentBallIndexList();
    if (thrown.chooseBallIndexList.size() > kOffered) thrown.chooseBallIndexList.resize(kOffered);

    GameLog::Log("asking to enter the turn");
    const auto heard = [=, this, turn = Turn()](EErrorCode code, bool shouldWait, const std::string& info) {
        if (end.IsOver() || turn != Turn() || !IsLocalTurn()) return; // it is about an earlier throw
        if (code != EErrorCode::None) return Fail(code, info, [this, begun] { EnterTurn(begun); });
        GameLog::Log("answer to entering the turn", shouldWait);
        if (currentThrow == 1) {
            waitDuration = 0;
            if (shouldWait) RequestWaitDelay();
            RequestThrowData();
        }
        const float elapsed = BeginTurn(Tuning().throwMaxTime);
        turnBegan = RealTime() - elapsed;
        begun(code, RoundEnterResponseData{elapsed});
    };
    UIManager::Instance().TellOfWaiting(
        NetworkManager::RoundEnter(currentRound, currentThrow, RealRound(), Guarded(this, heard)));
}

// The server only hears of the throw with its record, so that the answer is known at once.
void MatchPlay::ThrowRequest(bool timeout, int) {
    if (report.throwAnswer) return;
    report.throwAnswer = timeout;
    if (!timeout) return;
    // The next turns lose what this one took too long. Time in the background is noted already.
    const BackgroundTime* away = Away();
    ShortenNextTurns(TurnTime() - Tuning().throwMaxTime - (away ? away->leaveDuration : 0));
    Upload(std::make_shared<const PlaybackData>());
}

void MatchPlay::Upload(std::shared_ptr<const PlaybackData> playback) {
    auto record = std::make_shared<ThrowData>(ToThrowData(*playback));
    const RoundPlaybackData::Throw& thrown = Thrown();
    record->chooseBallIndexList = thrown.chooseBallIndexList;
    AddMoves(*record, thrown.ballMoveDataList);
    if (const EquipItem* ball = Match().curChooseBall()) record->ball = *ball;
    if (const EquipItem* pin = Equipment().currentPin()) record->pin = *pin;
    GameFramework::RunTask(PackThrow({.matchUuid = Match().matchUuid,
                                      .roundIndex = currentRound,
                                      .throwIndex = currentThrow,
                                      .isTimeout = IsDeclaredLate(),
                                      .pinStatus = record->pinStatus,
                                      .score = record->GetThrowScore(),
                                      .finishTime = record->finishTime,
                                      .replayCount = Turn().replayCount},
                                     record));
}

engine::Task MatchPlay::PackThrow(RoundThrowRequest result, std::shared_ptr<const ThrowData> record) {
    const engine::Handle<MatchPlay> match = this;
    const std::string text = co_await TextOf(record);
    if (match && !end.IsOver()) SendThrow(result, text);
}

void MatchPlay::SendThrow(const RoundThrowRequest& result, const std::string& record) {
    const auto heard = [=, this](EErrorCode code, bool isTimeout, const std::string& info) {
        if (code != EErrorCode::None) return Fail(code, info, [=, this] { SendThrow(result, record); });
        const MatchTurn sent{result.roundIndex, result.throwIndex, result.replayCount};
        const bool isCurrent = IsLocalTurn() && Turn() == sent;
        if (!end.IsOver() && isCurrent) report.uploadAnswer = isTimeout;
        RequestThrowData();
    };
    if (uploadAwaited) uploadAwaited = RealTime(); // this is another try
    throwRequest = NetworkManager::ThrowRequest(result, record, Guarded(this, heard));
}

void MatchPlay::ShowThrowRequestLoading() {
    UIManager::Instance().TellOfWaiting(throwRequest.Get());
    uploadAwaited = RealTime();
}

void MatchPlay::ThrowRequestTimeout() {
    GameLog::Log("no answer to the throw for long");
    uploadAwaited.reset();
    Stop(throwRequest);
    link.SetStopped(true);
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::disconnectedRelogin(), LocalizeKey::ok(),
                                            &GameFramework::ReloadGame, &GameFramework::ReloadGame);
}

// ---- the opponent's

// The opponent may be slower: then their throws are shown later.
void MatchPlay::RequestWaitDelay() {
    GameLog::Log("asking for more time");
    waitDuration.reset();
    Stop(delayRequest);
    const auto heard = [this](EErrorCode code, float seconds, auto&) {
        constexpr float kLongest = 30;                  // seconds
        if (code == EErrorCode::WaitEvaluating) return; // the request goes on asking
        if (code != EErrorCode::None) GameLog::LogError("Wait delay error: ", int(code));
        waitDuration = code == EErrorCode::None ? std::clamp(seconds, 0.f, kLongest) : 0;
        Stop(delayRequest);
    };
    delayRequest = NetworkManager::WaitDelay(currentRound, Guarded(this, heard));
}

int MatchPlay::NextOfOpponent() {
    const bool isLastRound = currentRound == totalRound;
    int down = 0;
    for (int i = 1; i <= 3; i++) {
        if (i == 2 && !isLastRound && down == kPinCount) return 0; // after a strike
        if (i == 3 && !(isLastRound && down >= kPinCount)) return 0;
        const RoundPlaybackData::Throw& thrown = opponent.At(currentRound, i);
        if (!thrown.throwReceived) return i;
        if (thrown.playbackData) down += thrown.playbackData->GetThrowScore();
    }
    return 0;
}

void MatchPlay::RequestThrowData() {
    const int next = end.IsOver() ? 0 : NextOfOpponent();
    if (!next || (opponentDataRequest && opponentDataRequest->Requesting())) return;
    const MatchTurn asked{currentRound, next, Turn().replayCount};
    const auto heard = [this, asked](auto&&... answer) { OnThrowData(asked, answer...); };
    opponentDataRequest =
        NetworkManager::RequestOpponentData(currentRound, next, RealRound(), Guarded(this, heard));
}

void MatchPlay::OnThrowData(MatchTurn asked, EErrorCode code, const std::optional<ThrowDataResponse>& reply,
                            const std::string& info) {
    if (code == EErrorCode::ThrowDataNotReceived) return; // the request goes on asking
    Stop(opponentDataRequest);
    if (code != EErrorCode::None) {
        // While nobody waits for the throw, it is asked for again later.
        if (!HandleFinalCode(code) && watch) Fail(code, info, [this] { RequestThrowData(); });
        return;
    }
    const bool isOfThisRound = asked.roundIndex == currentRound && asked.replayCount == Turn().replayCount;
    if (reply && isOfThisRound) opponent.Take(asked.roundIndex, asked.throwIndex, *reply);
    RequestThrowData();
}

void MatchPlay::WatchTurn(ReplyHandler<RemoteRoundEnterResponseData> begun) {
    watch = std::move(begun);
    watchSince = turnBegan = RealTime();
}

// The opponent's throw is shown once all of it is known. What the player has waited until then is taken from
// the time before the first move.
void MatchPlay::BeginWatching() {
    if (!watch || end.IsOver()) return;
    const RoundPlaybackData::Throw& thrown = Thrown();
    if (!thrown.throwReceived) return RequestThrowData();
    const bool isFirst = currentThrow == 1;
    if (isFirst && !waitDuration) return;
    const float waited = float(RealTime() - watchSince) - (isFirst ? *waitDuration : 0);
    if (waited < 0) return;
    const auto& moves = thrown.ballMoveDataList;
    const float firstMove = moves.empty() ? Tuning().throwMaxTime : moves.front().time;
    const float elapsed = std::min(waited, firstMove) + BeginTurn(EndOfTurn());
    turnBegan = RealTime() - elapsed;
    const auto begun = std::exchange(watch, {});
    begun(EErrorCode::None, RemoteRoundEnterResponseData{elapsed, thrown.chooseBallIndexList});
}

// ---- time in the background: the turn's clock goes on, and what is left of it shortens the next turns

float MatchPlay::EndOfTurn() {
    const auto& record = Thrown().playbackData;
    return record ? record->finishTime : Tuning().throwMaxTime;
}

float MatchPlay::CatchUp(float most) {
    BackgroundTime* away = Away();
    if (!away) return 0;
    const float taken = std::min(away->leaveDuration, std::max(0.f, most));
    away->MinusLeaveDuration(taken);
    return taken;
}

float MatchPlay::BeginTurn(float longest) {
    isTurnOver = false;
    return CatchUp(longest);
}

void MatchPlay::ShortenNextTurns(float seconds) {
    isTurnOver = true;
    if (BackgroundTime* away = Away()) away->AddLeaveDuration(seconds);
}

void MatchPlay::CountTimeAway() {
    constexpr float kLittle = 0.2f; // seconds
    const double before = lastUpdate;
    lastUpdate = RealTime();
    if (isTurnOver || end.IsOver() || currentThrow == 0) return;
    if (BackgroundTime* away = Away(); away && away->leaveDuration > kLittle)
        CatchUp(EndOfTurn() - float(before - turnBegan));
}

void MatchPlay::UpdateCountdown() {
    if (watch) return Window().SetCountdown(currenPlayer, 1); // nothing is known of the throw yet
    NewMatchPlay::UpdateCountdown();
}

// ---- beside the throws

void MatchPlay::TellEmoji(int id) { NetworkManager::SendEmoji(id, {}); }

void MatchPlay::AskForResult() {
    AdjustHelper::OnBattleFinish();
    RequestResult();
}

void MatchPlay::RequestResult() {
    for (auto* request : {&delayRequest, &opponentDataRequest, &emojiRequest}) Stop(*request);
    const auto heard = [this](EErrorCode code, const std::string& info) {
        if (code == EErrorCode::MatchResultNotFinish) return; // the request goes on asking
        Stop(resultRequest);
        if (code == EErrorCode::None || code == EErrorCode::ConfigChanged)
            return end.OnMatchResultResponse(code);
        AskAgain(code, info, [this] { RequestResult(); });
    };
    const bool hasLeft = end.matchEndType == EMatchEndType::LocalLeave;
    resultRequest = NetworkManager::GetMatchResult(hasLeft, Guarded(this, heard));
    UIManager::Instance().WaitNetmessageLoading(resultRequest.Get());
}

}
