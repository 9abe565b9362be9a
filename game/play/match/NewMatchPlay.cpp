#include "game/play/match/NewMatchPlay.h"

#include "common/lane/PinSpots.h"
#include "engine/base/Clock.h"
#include "engine/platform/Program.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/data/Sync.h"
#include "game/net/GameRequestManager.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/play/battle/BattleWindow.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/battle/UIRoundPanel.h"
#include "game/play/match/BattleTimer.h"
#include "game/play/match/ThrowMoves.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

namespace game {

// ---- its life

NewMatchPlay::NewMatchPlay() {
    matchStates.statesRoot = "GameLogic.State.BattleState";
    messages = MatchConnection().onMessage.Add(Guarded(this, &NewMatchPlay::OnMesssage));
}

void NewMatchPlay::Dispose() {
    matchStates.Dispose();
    link.Stop();
    link.Expire(); // nothing calls it back any more
    messages.Reset();
    RegularPlay::Dispose();
    MatchConnection().Disconnect();
}

void NewMatchPlay::PrepareData() {
    totalRound = Match().totalRound;
    scores.fill(BowlingScoreKeeper(totalRound));
    opponent.Reset(totalRound);
}

LaneSetup NewMatchPlay::DescribeLane() const {
    LaneSetup setup = RegularPlay::DescribeLane();
    setup.hasOpponent = true;
    return setup;
}

void NewMatchPlay::OnSceneLoadedSetup() {
    RegularBowlingScene& lane = RegularBowlingScene::Build();
    lane.Owner().name = "MatchPlay Scene Setup";
    RunPhysics(false);
    const std::optional<PinSolution> layout = CurPinSolution();
    if (!layout) return;
    const float gap = PinGapOf(Match().sceneConfig->pinGap, BowlingPlayConfig());
    lane.parsePinPos = [spots = InitPinsPos(gap), layout](int pin) {
        return ParsePinPos(spots, *layout, pin);
    };
}

std::optional<PinSolution> NewMatchPlay::CurPinSolution() const {
    const auto& layouts = Tables().PinSolutions();
    const int shape = Match().PinShapeId;
    if (shape < 0 || shape >= int(layouts.size()) || Match().matchType == EMatchType::Tournament) return {};
    PinSolution layout = layouts[shape];
    std::ranges::sort(layout.datas, {}, &PinData::id);
    return layout;
}

void NewMatchPlay::BeginPlay() {
    if (end.IsOver()) return; // the opponent has left during the intro
    battleWindow = static_cast<BattleWindow*>(UIManager::Instance().ShowWindow(EWindow::Battle));
    firstThrow = Match().firstThrow;
    NewRound(1, FirstPlayer());
    Connect();
}

void NewMatchPlay::Update() {
    link.Update();
    isTimeShort = false; // unless a state calls UpdateCountdown now
    if (!link.IsPaused()) UpdateTurn();
    wasPaused = link.IsPaused();
    WarnOfEnd();
    if (isCurrentThrowEnd) EndCurrentThrowLogic();
}

void NewMatchPlay::UpdateTurn() {
    if (wasPaused) {
        wasPaused = false; // already now, since a state's update may throw
        ResumeShownThrow();
    }
    if (TimerState()) Timer().ReadClock();
    if (HasSleptThroughTurn())
        link.AskForTurn(); // the server may have slept too, and the turn goes on
    else
        matchStates.Update();
}

bool NewMatchPlay::HasSleptThroughTurn() {
    constexpr float kLongFrame = 2; // seconds
    return engine::Clock::RealDelta() > kLongFrame && currentThrow > 0 && IsLocalTurn() &&
           TurnTime() > Tuning().throwMaxTime && !throwTimeout() && Thrown().releaseTime == 0;
}

void NewMatchPlay::ResumeShownThrow() {
    if (end.IsOver() || currentThrow == 0) return;
    const float released = Thrown().releaseTime, now = TurnTime();
    if (released > 0 && now >= released) Timer().ResetRoundEnterTime(now);
}

// ---- rounds and throws

void NewMatchPlay::NewRound(int round, EPlayer player) {
    currentRound = round;
    currenPlayer = player;
    currentThrow = 0;
    if (IsLocalTurn()) {
        localRound = {};
        Tips().YourTurn(currentRound, replayCount > 0);
        engine::CallPlayer();
    } else {
        Tips().OpponentTurn(currentRound, replayCount > 0);
    }
    Lane().RoundSetup(currenPlayer);
    Lane().ResetAll();
    Window().ShowRound(currentRound, currenPlayer);
    NewThrow();
}

void NewMatchPlay::NewThrow() {
    RunPhysics(false);
    emojiDataList.clear();
    report = {}; // what is still on its way arrives, but concerns nobody
    currentThrow++;
    ResetPins(Scores());
    GameLog::LogFormat("{2} new throw [{0}/{1}]", currentRound, currentThrow,
                       IsLocalTurn() ? "LocalPlayer" : "RemotePlayer");
    Lane().GobackToPrepareCamera(currenPlayer);
    Lane().ThrowSetup();
    for (EPlayer player : kBothPlayers) HideCountdown(player);
    matchStates.PopAllState();
    PushThrowStates();
}

void NewMatchPlay::OnRackFull() { Window().ShowPinPreview(0); }

void NewMatchPlay::PushThrowStates() {
    const bool isLocal = IsLocalTurn();
    if (BowlingOperationUI* gesture = BowlingOperationUI::Current()) {
        gesture->SetupOnTouch(Guarded(this, [this] { Window().ShowOpponentTurnTip(); }));
        if (isLocal)
            gesture->Disable(); // until the player aims
        else
            gesture->Enable();
    }
    matchStates.PushState(TimerName());
    matchStates.PushState(
        GetString(isLocal ? EBattleState::LocalChooseBall : EBattleState::RemotePrepareThrow));
}

void NewMatchPlay::EndCurrentThrowLogic() {
    constexpr float kTieSeconds = 3; // to read that the last round is played again
    isCurrentThrowEnd = false;
    if (end.IsOver()) return;
    matchStates.PopAllState();
    if (!Scores().IsRoundFinish(currentRound)) return NewThrow();
    if (currenPlayer == FirstPlayer())
        return NewRound(currentRound, IsLocalTurn() ? EPlayer::RemotePlayer : EPlayer::LocalPlayer);
    if (currentRound != totalRound) return NewRound(currentRound + 1, FirstPlayer());
    if (GetTotalScore(EPlayer::LocalPlayer) != GetTotalScore(EPlayer::RemotePlayer))
        return end.MatchPlayFinish(EMatchEndType::NormalEnd);
    Tips().RematchLastRound();
    replayCount++;
    CallAfter(*battleWindow, kTieSeconds, Guarded(this, &NewMatchPlay::ReplayLastRound));
}

void NewMatchPlay::ReplayLastRound() {
    if (end.IsOver()) return;
    opponent.ClearLastRound(); // not earlier: lost messages of the round may have come until now
    Window().ClearScorePanel();
    for (EPlayer player : kBothPlayers) {
        scores[int(player)].ClearLastRound();
        Window().SetupScorePanel(player, scores[int(player)]);
    }
    NewRound(totalRound, FirstPlayer());
}

// ---- for the states of a throw

RoundPlaybackData::Throw& NewMatchPlay::Thrown() {
    return IsLocalTurn() ? localRound.At(currentThrow) : opponent.At(currentRound, currentThrow);
}

std::string NewMatchPlay::TimerName() const {
    return GetString(IsLocalTurn() ? EBattleState::LocalBattleTimer : EBattleState::RemoteBattleTimer);
}
StateBase* NewMatchPlay::TimerState() const { return matchStates.GetStackState(TimerName()); }
BattleTimer& NewMatchPlay::Timer() const { return dynamic_cast<BattleTimer&>(*TimerState()); }
float NewMatchPlay::TurnTime() const { return end.IsOver() || !TimerState() ? 0 : Timer().currentTime(); }

BattleWindow& NewMatchPlay::Window() const { return *battleWindow; }
void NewMatchPlay::HideCountdown(EPlayer player) {
    if (battleWindow) battleWindow->HideCountdown(player);
}

void NewMatchPlay::UpdateCountdown() {
    constexpr float kShort = 5; // seconds
    const float longest = Tuning().throwMaxTime, left = longest - TurnTime();
    Window().SetCountdown(currenPlayer, engine::Clamp01(left / longest));
    isTimeShort = IsWarnedOfEnd() && left > 0 && left < kShort;
}

void NewMatchPlay::WarnOfEnd() {
    if (isWarned == isTimeShort || !battleWindow) return;
    isWarned = isTimeShort;
    if (isWarned) return Window().ShowCountdownAlert();
    Window().HideCountdownAlert();
}

void NewMatchPlay::ResetCurrentThrowPins() { Lane().ResetPins(startPins); }

void NewMatchPlay::ThrowTimeout() {
    GameLog::LogFormat("{0} round [{1}/{2}] throw time out", IsLocalTurn() ? "LocalPlayer" : "RemotePlayer",
                       currentRound, currentThrow);
    Thrown().timeout = true;
    Tips().Timeout();
    BallEnterPinArea();
    ResetCurrentThrowPins();
    CheckThrowResult();
    DisplayThrowResult();
}

void NewMatchPlay::CheckThrowResult() {
    GameLog::Log("Check throw result");
    const bool isLate = throwTimeout() || (IsLocalTurn() && IsUploadLate());
    auto& record = Thrown().playbackData;
    if (record && isLate) record->ResetPinStatus(); // no pin counts, nor is cheered for
    fallenPins = record ? record->pinStatus : 0;
    fallenCount = GameUtil::GetScore(fallenPins);
    scores[int(currenPlayer)].SetScoreMask(currentRound, currentThrow, fallenPins);
}

void NewMatchPlay::DisplayThrowResult() {
    RegularPlay::DisplayThrowResult();
    if (BowlingOperationUI* gesture = BowlingOperationUI::Current(); gesture && !IsLocalTurn())
        gesture->Disable(); // nobody throws now
    Window().ShowThrowScore(currenPlayer, currentRound, currentThrow, Scores(), false);
    Window().ShowHitPinPreview(fallenPins);
    const int lead = GetTotalScore(EPlayer::LocalPlayer) - GetTotalScore(EPlayer::RemotePlayer);
    Window().ShowDeltaScore(lead > 0 ? EPlayer::LocalPlayer : EPlayer::RemotePlayer, std::abs(lead));
    if (throwTimeout()) return;
    if (IsLocalTurn() && IsUploadLate()) return Tips().Timeout(); // though pins were seen to fall
    Tips().ThrowResult(GetCurrentThrowStatus(), fallenCount);
}

void NewMatchPlay::ShowVelocity(float kmh, float ratio) { Window().ShowVelocityBoard(kmh, ratio); }

// Shows only the last emoji that is due.
void NewMatchPlay::UpdateEmoji() {
    const auto isDue = [this](const EmojiResponseData& emoji) { return emoji.time <= TurnTime(); };
    const auto last = std::ranges::find_if(emojiDataList.rbegin(), emojiDataList.rend(), isDue);
    if (last == emojiDataList.rend()) return;
    const int id = last->emojiId;
    emojiDataList.erase(emojiDataList.begin(), last.base()); // that one, and all before it
    SignalMgr::Raise<EGameEvent::EmojiCallBack>(id, EmojiPlayerType::Remote);
}

// ---- what the server is told. The numbers are seconds after which a request is sent again.

void NewMatchPlay::EnterTurn(ReplyHandler<RoundEnterResponseData> begun) {
    const auto request = BattleRequests::RoundEnter(Turn());
    request->OnResponse(std::move(begun));
    link.Send(request, 2);
    UIManager::Instance().TellOfWaiting(request.get(), "battle_wait_opponent");
}

void NewMatchPlay::WatchTurn(ReplyHandler<RemoteRoundEnterResponseData> begun) {
    const auto request = BattleRequests::RemoteRoundEnter(Turn());
    request->OnResponse(std::move(begun));
    link.Send(request, 1);
}

void NewMatchPlay::AskAfterThrow(BattleRequests::Request<RemoteRoundCheckResponseData>& request,
                                 ReplyHandler<RemoteRoundCheckResponseData> answered) {
    request = BattleRequests::RemoteRoundCheck(Turn());
    request->OnResponse(std::move(answered));
    link.SendUntilManualAbort(request, 1);
    UIManager::Instance().TellOfWaiting(request.get(), "battle_wait_opponent");
}

// `answered` hears whether it came too late, unless the next throw has begun by then.
template <class Reply, class F>
void NewMatchPlay::SendReport(BattleRequests::Request<Reply>& request, float interval, F answered) {
    request->OnResponse(
        Guarded(this, [this, &request, id = request.get(), answered](EErrorCode code, auto& data) {
            const bool isCurrent = request.get() == id; // no other has its address while it lives
            if (isCurrent) request.reset();
            if (code != EErrorCode::None) return end.HandleStatus(code);
            if (isCurrent) answered(data && data->isTimeout);
        }));
    link.Send(request, interval);
}

void NewMatchPlay::ThrowRequest(bool timeout, int ballIndex) {
    if (report.throwRequest || report.throwAnswer) return;
    const auto& thrown = Thrown();
    report.throwRequest =
        BattleRequests::ThrowBall(Turn(), {.isTimeout = timeout,
                                           .releaseTime = TurnTime(),
                                           .throwPos = timeout ? XVector3{} : thrown.throwPos,
                                           .ballIndex = ballIndex,
                                           .throwParam = throwParam});
    SendReport(report.throwRequest, 2, [this](bool isLate) { SetReceiveThrowResponse(isLate); });
}

void NewMatchPlay::SetReceiveThrowResponse(bool timeout) {
    GameLog::Log("answer to the throw", timeout);
    report.throwAnswer = timeout;
}

void NewMatchPlay::UploadPlaybackData() {
    if (!throwTimeout() && !IsDeclaredLate())
        Upload(std::make_shared<const PlaybackData>(*Thrown().playbackData));
}

void NewMatchPlay::Upload(std::shared_ptr<const PlaybackData> record) {
    GameFramework::RunTask(Pack(Turn(), std::move(record)));
}

engine::Task NewMatchPlay::Pack(MatchTurn turn, std::shared_ptr<const PlaybackData> record) {
    const engine::Handle<NewMatchPlay> match = this;
    const std::string text = co_await TextOf(record);
    if (!match || end.IsOver() || turn != Turn()) co_return;
    report.uploadRequest = BattleRequests::UploadThrowData(
        turn,
        {.pinStatus = record->pinStatus, .score = record->GetThrowScore(), .finishTime = record->finishTime},
        text);
    SendReport(report.uploadRequest, 3, [this](bool isLate) {
        report.uploadAnswer = isLate;
        GameLog::Log("answer to the upload", isLate);
    });
}

void NewMatchPlay::ShowThrowRequestLoading() {
    IRequest* waiting = report.throwRequest.get();
    UIManager::Instance().TellOfWaiting(waiting ? waiting : report.uploadRequest.get());
}

void NewMatchPlay::TellOperation(BallMoveData move) {
    move.time = TurnTime();
    move.roundIndex = currentRound;
    move.throwIndex = currentThrow;
    SendMove(move);
}

// ---- what the server says

void NewMatchPlay::OnMesssage(const ResponseWrapper& message) {
    opponent.Take(message);
    if (message.action == GetString(EMessageType::SendEmoji)) {
        if (auto emoji = NetMsgHelper::GetResponseData<EmojiResponseData>(message)) TakeEmoji(*emoji);
    } else if (message.action == GetString(EMessageType::OpponentAway)) {
        const auto told = NetMsgHelper::GetResponseData<OpponentAwayResponseData>(message);
        link.isOpponentAway = told && told->isAway;
        link.mayLeave = told && told->mayLeave;
    } else if (message.action == GetString(EMessageType::MatchEnd)) {
        if (auto result = NetMsgHelper::GetResponseData<MatchEndResponseData>(message)) end.Take(*result);
    }
}

void NewMatchPlay::TakeEmoji(const EmojiResponseData& emoji) {
    constexpr std::size_t kMost = 100; // the opponent's program may send any number
    const bool isOfThisThrow = emoji.roundIndex == currentRound && emoji.throwIndex == currentThrow;
    if (isOfThisThrow && emojiDataList.size() < kMost) emojiDataList.push_back(emoji);
}

// ---- the end

bool NewMatchPlay::IsDecided() const {
    if (end.IsOver()) return true;
    const auto hasThrownAll = [this](const BowlingScoreKeeper& of) { return of.IsRoundFinish(totalRound); };
    const bool doesServerKnow = !IsLocalTurn() || report.uploadAnswer || IsDeclaredLate();
    return doesServerKnow && std::ranges::all_of(scores, hasThrownAll) &&
           GetTotalScore(EPlayer::LocalPlayer) != GetTotalScore(EPlayer::RemotePlayer);
}

void NewMatchPlay::AskForResult() {
    matchResultRequest = BattleRequests::MatchResult();
    matchResultRequest->OnResponse(
        Guarded(this, [this](EErrorCode code, auto&) { end.OnMatchResultResponse(code); }));
    link.Send(matchResultRequest, 2);
    UIManager::Instance().WaitNetmessageLoading(matchResultRequest.get());
}

void NewMatchPlay::StopThrows() {
    matchStates.PopAllState();
    Destroy(Tips().Owner());
}

static bool IsResultShown() {
    const WindowBase* top = UIManager::Instance().GetTop();
    return top && top->WindowId() == EWindow::MatchResult && top->IsInteractable();
}

engine::Task NewMatchPlay::HideBehindResult() {
    while (!IsResultShown()) co_await engine::NextFrame();
    HideScene();
}

// By a new connection once the play has ended, or the opponent would wait until the absence is noticed.
static void TellOfLeavingLater() {
    constexpr double kSecondsUntilEnded = 1;
    const auto request = BattleRequests::LeaveMatch();
    request->OnResponse([](auto&&...) { Sync::Ask(); }); // in place of the result, which nobody hears now
    request->SendIgnoreResponse();
    CallAfter(UIManager::Instance(), kSecondsUntilEnded, [] { MatchConnection().EstablishConnection(); });
}

bool NewMatchPlay::Leave() {
    if (!MatchConnection().connectionAlive()) {
        TellOfLeavingLater();
        return false;
    }
    if (leaveRequest && leaveRequest->Requesting()) return true;
    leaveRequest = BattleRequests::LeaveMatch();
    leaveRequest->OnResponse(Guarded(this, [this](EErrorCode code, auto&) { end.HandleStatus(code); }));
    link.Send(leaveRequest, 2);
    UIManager::Instance().WaitNetmessageLoading(leaveRequest.get());
    return true;
}

void NewMatchPlay::LeaveMatch() { UIManager::Instance().BackToMainPage(); }

// Leads to the lobby: the window in which the match was found would look for the next one at once.
void NewMatchPlay::OnLaneFailed() {
    TellOfLeavingLater();
    LeaveMatch();
}

}
