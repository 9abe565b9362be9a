#include "game/play/match/NewMatchPlay.h"

#include "common/lane/PinSpots.h"
#include "common/wire/ThrowCodec.h"
#include "engine/base/Clock.h"
#include "engine/base/Digest.h"
#include "engine/platform/Program.h"
#include "game/api/RankRoutes.h"
#include "game/api/ShopRoutes.h"
#include "game/core/log/GameException.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Util.h"
#include "game/data/GameDataHub.h"
#include "game/data/Sync.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/net/GameRequestManager.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/play/battle/BattleWindow.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/match/BattleTimer.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

namespace game {

// ---- its life

// The last word of a game that is to close, so that the opponent doesn't wait for it. Calls `quit` when the
// server has heard it, or after a moment. False if there is no connection.
static bool TellOfQuitting(const std::function<void()>& quit) {
    constexpr float kPatience = 2; // seconds
    if (!MatchConnection().connectionAlive()) return false;
    const auto request = BattleRequests::LeaveMatch(GameFramework::isShutDown);
    request->OnResponse([quit](auto&&...) { quit(); });
    request->SendContinously(kPatience / 2, kPatience);
    CallAfter(UIManager::Instance(), kPatience, quit);
    return true;
}

std::shared_ptr<void> NewMatchPlay::HoldFound() {
    return GameFramework::Hold({&BattleWindow::WhatLeavingCosts, &TellOfQuitting});
}

NewMatchPlay::NewMatchPlay() {
    const auto lastWord = [this](const auto& quit) { return !link.IsPaused() && TellOfQuitting(quit); };
    stake = GameFramework::Hold({[this] { return PriceOfLeaving(); }, lastWord});
    matchStates.statesRoot = kBattleStates;
    messages = MatchConnection().onMessage.Add(Guarded(this, &NewMatchPlay::OnMesssage));
}

std::string NewMatchPlay::PriceOfLeaving() const {
    if (IsDecided()) return "";
    const bool isFree = link.mayLeave && !link.IsPaused(); // without a connection, that may have changed
    return isFree ? LocalizeKey::Get("leave_battle_free") : BattleWindow::WhatLeavingCosts();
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
    if (isOver) return; // the opponent has left during the intro
    battleWindow = static_cast<BattleWindow*>(UIManager::Instance().ShowWindow(EWindow::Battle));
    firstThrow = Match().firstThrow;
    NewRound();
    Connect();
}

void NewMatchPlay::Update() {
    link.Update();
    isTimeShort = false; // until a state of the throw calls UpdateCountdown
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

// The machine was asleep, and when it woke up, the player's time to throw was over.
bool NewMatchPlay::HasSleptThroughTurn() {
    constexpr float kLongFrame = 2; // seconds
    return engine::Clock::RealDelta() > kLongFrame && !IsOlderMatch() && currentThrow > 0 && IsLocalTurn() &&
           TurnTime() > Tuning().throwMaxTime && !throwTimeout && Thrown().releaseTime == 0;
}

// The match was held up while a throw was being shown: that goes on where it was.
void NewMatchPlay::ResumeShownThrow() {
    if (isOver || currentThrow == 0 || IsOlderMatch()) return;
    const float released = Thrown().releaseTime, now = TurnTime();
    if (released > 0 && now >= released) Timer().ResetRoundEnterTime(now);
}

// ---- rounds and throws

void NewMatchPlay::NewRound() {
    const EPlayer first = firstThrow ? EPlayer::LocalPlayer : EPlayer::RemotePlayer;
    const EPlayer second = firstThrow ? EPlayer::RemotePlayer : EPlayer::LocalPlayer;
    const bool hasFirstThrown = currentRound > 0 && currenPlayer == first; // now it is the second one's turn
    currenPlayer = hasFirstThrown ? second : first;
    if (!hasFirstThrown) currentRound++;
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
    Window().ShowPinPreview(0);
    NewThrow();
}

void NewMatchPlay::NewThrow() {
    RunPhysics(false);
    throwTimeout = false;
    emojiDataList.clear();
    report = {}; // what is still on its way arrives, but concerns nobody
    currentThrow++;
    ResetPins(Scores());
    GameLog::LogFormat("{2} new throw [{0}/{1}]", currentRound, currentThrow,
                       IsLocalTurn() ? "LocalPlayer" : "RemotePlayer");
    Lane().GobackToPrepareCamera(currenPlayer);
    Lane().ThrowSetup();
    for (EPlayer player : {EPlayer::LocalPlayer, EPlayer::RemotePlayer}) HideCountdown(player);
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
    if (isOver) return;
    matchStates.PopAllState();
    if (!Scores().IsRoundFinish(currentRound)) return NewThrow();
    const bool haveBothThrown = IsLocalTurn() != firstThrow;
    if (currentRound != totalRound || !haveBothThrown) return NewRound();
    if (GetTotalScore(EPlayer::LocalPlayer) != GetTotalScore(EPlayer::RemotePlayer))
        return MatchPlayFinish(EMatchEndType::NormalEnd);
    Tips().RematchLastRound();
    replayCount++;
    CallAfter(*battleWindow, kTieSeconds, Guarded(this, &NewMatchPlay::ReplayLastRound));
}

void NewMatchPlay::ReplayLastRound() {
    if (isOver) return;
    opponent.ClearLastRound(); // not earlier: lost messages of the round may have come until now
    Window().ClearScorePanel();
    for (EPlayer player : {EPlayer::LocalPlayer, EPlayer::RemotePlayer}) {
        scores[int(player)].ClearLastRound();
        Window().SetupScorePanel(player, scores[int(player)]);
    }
    currentRound = totalRound - 1;
    NewRound();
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
float NewMatchPlay::TurnTime() const { return isOver || !TimerState() ? 0 : Timer().currentTime(); }

BattleWindow& NewMatchPlay::Window() const { return *battleWindow; }
void NewMatchPlay::HideCountdown(EPlayer player) {
    if (battleWindow) battleWindow->HideCountdown(player);
}

void NewMatchPlay::UpdateCountdown() {
    constexpr float kShort = 5; // seconds
    const float longest = Tuning().throwMaxTime, left = longest - TurnTime();
    Window().SetCountdown(currenPlayer, engine::Clamp01(left / longest));
    const bool warns = IsLocalTurn() || IsOlderMatch(); // the older match warns in the opponent's turn, too
    isTimeShort = warns && left > 0 && left < kShort;
}

void NewMatchPlay::WarnOfEnd() {
    if (isWarned == isTimeShort) return;
    isWarned = isTimeShort;
    if (!battleWindow) return;
    if (isWarned)
        Window().ShowCountdownAlert();
    else
        Window().HideCountdownAlert();
}

void NewMatchPlay::ResetCurrentThrowPins() { Lane().ResetPins(startPins); }

void NewMatchPlay::ThrowTimeout() {
    GameLog::LogFormat("{0} round [{1}/{2}] throw time out", IsLocalTurn() ? "LocalPlayer" : "RemotePlayer",
                       currentRound, currentThrow);
    throwTimeout = Thrown().timeout = true;
    Tips().Timeout();
    BallEnterPinArea();
    ResetCurrentThrowPins();
    CheckThrowResult();
    DisplayThrowResult();
}

void NewMatchPlay::CheckThrowResult() {
    GameLog::Log("Check throw result");
    const bool isLate = throwTimeout || (IsLocalTurn() && IsUploadLate());
    auto& record = Thrown().playbackData;
    if (record && isLate) record->ResetPinStatus(); // no pin counts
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
    if (lead == 0)
        Window().ClearDeltaScore();
    else
        Window().ShowDeltaScore(lead > 0 ? EPlayer::LocalPlayer : EPlayer::RemotePlayer, std::abs(lead));
    if (throwTimeout) return;
    if (IsLocalTurn() && IsUploadLate())
        Tips().Timeout(); // though pins were seen to fall
    else
        Tips().ThrowResult(GetCurrentThrowStatus(), fallenCount);
}

void NewMatchPlay::ShowVelocity(float kmh, float ratio) { Window().ShowVelocityBoard(kmh, ratio); }

// Of several that are due, only the last one is shown.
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
            const bool isCurrent = request.get() == id;
            if (isCurrent) request.reset();
            if (code != EErrorCode::None) return HandleStatus(code);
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
    if (!throwTimeout && !IsDeclaredLate())
        Upload(std::make_shared<const PlaybackData>(*Thrown().playbackData));
}

void NewMatchPlay::Upload(std::shared_ptr<const PlaybackData> record) {
    GameFramework::RunTask(Pack(Turn(), std::move(record)));
}

engine::Task NewMatchPlay::Pack(MatchTurn turn, std::shared_ptr<const PlaybackData> record) {
    const engine::Handle<NewMatchPlay> match = this;
    const auto pack = [](const std::shared_ptr<const PlaybackData>& thrown) {
        return engine::ToBase64(GameUtil::PackThrowData(*thrown));
    };
    const std::string text = co_await Util::ExecuteInBackground(pack, record);
    if (!match || isOver || turn != Turn()) co_return;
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
void NewMatchPlay::SendMove(const BallMoveData& move) { BattleRequests::BallOperation(move); }
void NewMatchPlay::TellEmoji(int id) { BattleRequests::SendEmoji(Turn(), id, TurnTime()); }

// ---- what the server says

void NewMatchPlay::OnMesssage(const ResponseWrapper& message) {
    opponent.Take(message);
    if (message.action == GetString(EMessageType::SendEmoji)) {
        const auto emoji = NetMsgHelper::GetResponseData<EmojiResponseData>(message);
        if (emoji) TakeEmoji(*emoji);
    } else if (message.action == GetString(EMessageType::OpponentAway)) {
        const auto told = NetMsgHelper::GetResponseData<OpponentAwayResponseData>(message);
        link.isOpponentAway = told && told->isAway;
        link.mayLeave = told && told->mayLeave;
    } else if (message.action == GetString(EMessageType::MatchEnd)) {
        const auto end = NetMsgHelper::GetResponseData<MatchEndResponseData>(message);
        if (end) TakeEnd(*end);
    }
}

void NewMatchPlay::TakeEmoji(const EmojiResponseData& emoji) {
    constexpr std::size_t kMost = 100; // the opponent's program may send any number
    const bool isOfThisThrow = emoji.roundIndex == currentRound && emoji.throwIndex == currentThrow;
    if (isOfThisThrow && emojiDataList.size() < kMost) emojiDataList.push_back(emoji);
}

void NewMatchPlay::TakeEnd(const MatchEndResponseData& end) {
    if (resultShown) return;
    switch (end.reason) {
    case EMatchEndReason::None: // what is known already stays
        break;
    case EMatchEndReason::PlayerDisconnected:
        matchEndType = EMatchEndType::LocalDisconnect;
        break;
    case EMatchEndReason::PlayerLeave:
        matchEndType = EMatchEndType::LocalLeave;
        break;
    case EMatchEndReason::OpponentDisconnected:
        matchEndType = EMatchEndType::RemoteDisconnect;
        break;
    case EMatchEndReason::OpponentLeave:
        matchEndType = EMatchEndType::RemoteLeave;
        break;
    }
    BattleRequests::StoreMatchResult(end);
    MatchPlayCleanup();
    GotoMatchResult();
}

void NewMatchPlay::HandleStatus(EErrorCode code) {
    if (code != EErrorCode::None && !CommonStatusCodeHandle(code)) throw NetworkErrorNotHandleException(code);
}

bool NewMatchPlay::CommonStatusCodeHandle(EErrorCode code) {
    UIManager& ui = UIManager::Instance();
    switch (code) {
    case EErrorCode::ConfigChanged:
        link.SetStopped(true);
        ui.ShowCommonPopupOK("", LocalizeKey::configVersionChanged(), LocalizeKey::disconnectedRelogin(),
                             &GameFramework::ReloadGame);
        return true;
    case EErrorCode::MatchResultNotFinish:
        return true;
    case EErrorCode::OpponentDisconnected:
        MatchPlayFinish(EMatchEndType::RemoteDisconnect);
        return true;
    case EErrorCode::PlayerDisconnected:
        MatchPlayFinish(EMatchEndType::LocalDisconnect);
        return true;
    case EErrorCode::MatchOver:
        MatchPlayFinish(EMatchEndType::NormalEnd);
        return true;
    case EErrorCode::ServerInnerError:
        EndWith(code);
        return true;
    default:
        return false;
    }
}

void NewMatchPlay::EndWith(EErrorCode code) {
    link.SetStopped(true);
    UIManager::Instance().ShowCommonPopupOK("", GameUtil::TroubleText(code),
                                            LocalizeKey::Get(LocalizeKey::LEAVE),
                                            Guarded(this, &NewMatchPlay::LeaveMatch));
}

// ---- the end

bool NewMatchPlay::IsDecided() const {
    if (isOver) return true;
    const auto hasThrownAll = [this](const BowlingScoreKeeper& of) { return of.IsRoundFinish(totalRound); };
    const bool doesServerKnow = !IsLocalTurn() || report.uploadAnswer || IsDeclaredLate();
    return doesServerKnow && std::ranges::all_of(scores, hasThrownAll) &&
           GetTotalScore(EPlayer::LocalPlayer) != GetTotalScore(EPlayer::RemotePlayer);
}

void NewMatchPlay::MatchPlayFinish(EMatchEndType type) {
    if (isOver) return;
    GameLog::Log("Match play finish");
    matchEndType = type;
    MatchPlayCleanup();
    AskForResult();
}

void NewMatchPlay::AskForResult() {
    matchResultRequest = BattleRequests::MatchResult();
    matchResultRequest->OnResponse(
        Guarded(this, [this](EErrorCode code, auto&) { OnMatchResultResponse(code); }));
    link.Send(matchResultRequest, 2);
    UIManager::Instance().WaitNetmessageLoading(matchResultRequest.get());
}

void NewMatchPlay::OnMatchResultResponse(EErrorCode code) {
    matchResultRequest.reset();
    if (code == EErrorCode::None)
        GotoMatchResult();
    else if (code == EErrorCode::ConfigChanged)
        CommonStatusCodeHandle(code);
    else
        EndWith(code); // there is no match to go back to
}

void NewMatchPlay::MatchPlayCleanup() {
    if (isOver) return;
    isOver = true;
    stake.reset();
    matchStates.PopAllState();
    Destroy(Tips().Owner());
    if (Match().matchType == EMatchType::Solo) GAHelper::CompleteEloMatch();
    if (Match().matchType == EMatchType::Tournament) GAHelper::CompleteTournament();
}

// The lane stays in sight until the result covers it.
static engine::Task AwaitResult(std::function<void()> then) {
    const auto isCovered = [] {
        const WindowBase* top = UIManager::Instance().GetTop();
        return top && top->WindowId() == EWindow::MatchResult && top->IsInteractable();
    };
    while (!isCovered()) co_await engine::NextFrame();
    then();
}

std::string NewMatchPlay::Notice() const {
    const auto& result = Match().matchResult;
    const bool hasLost = !result || result->counts;
    const bool isInTitle = result && result->isShort; // the result's title says that the opponent has left
    switch (matchEndType) {
    case EMatchEndType::NormalEnd:
        break;
    case EMatchEndType::LocalDisconnect:
        return hasLost ? LocalizeKey::connectionDisconnectLose() : "";
    case EMatchEndType::LocalLeave:
        return hasLost ? LocalizeKey::playerMatchGiveup() : "";
    case EMatchEndType::RemoteDisconnect:
    case EMatchEndType::RemoteLeave:
        return isInTitle ? "" : LocalizeKey::opponentDisconected();
    }
    return "";
}

void NewMatchPlay::GotoMatchResult() {
    if (resultShown) return;
    resultShown = true;
    link.Stop();
    matchResultRequest.reset();
    UIManager& ui = UIManager::Instance();
    ui.HideLoading();
    ui.CloseAllPopupWindow();            // questions about the connection among them
    ui.ShowWindow(EWindow::MatchResult); // it has a place for notices
    if (const std::string notice = Notice(); !notice.empty()) ui.ShowTip(notice, true);
    StartTask(*this, AwaitResult([this] { HideScene(); }));
    NetworkManager::GetShopInfo({});
    if (Player().seasonUpdateRemain.IsOver()) NetworkManager::GetSeasonInfo({}); // its end changes ratings
    MatchConnection().InitiativeDisConnect();
}

// Without a connection, a new one is made for it after the play has ended. Else the opponent would wait until
// the absence is noticed.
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
    leaveRequest->OnResponse(Guarded(this, [this](EErrorCode code, auto&) { HandleStatus(code); }));
    link.Send(leaveRequest, 2);
    UIManager::Instance().WaitNetmessageLoading(leaveRequest.get());
    return true;
}

void NewMatchPlay::LeaveMatch() { UIManager::Instance().BackToMainPage(); }

// Leads to the lobby: the window in which the match was found would look for the next one at once.
void NewMatchPlay::OnLaneFailed() {
    if (!IsOlderMatch()) TellOfLeavingLater();
    LeaveMatch();
}

}
