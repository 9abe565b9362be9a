#include "game/play/battle/BattleWindow.h"

#include "common/rules/LadderPoints.h"
#include "common/tables/LevelConfig.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/api/ProfileRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/SinglePlay.h"
#include "game/play/battle/BallLabels.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/Wording.h"
#include "game/ui/openings/ProfileWindowData.h"

using namespace engine;

namespace game {

REGISTER_WINDOW(Battle, BattleWindow, Page, "Battle", "战斗界面")

static SinglePlay& Level() { return *Module<SinglePlay>::Instance(); } // for its pause, which matches lack

// ---- coming and going

void BattleWindow::OnCreate() {
    emoji->chosen.Connect(
        this, [](int id) { SignalMgr::Raise<EGameEvent::EmojiCallBack>(id, EmojiPlayerType::Local); });
}

void BattleWindow::OnEnterBegin(const std::any& data) {
    const auto* given = OpenedWith<BattleWindowData>(data);
    const BattleWindowData thrown = given ? *given : BattleWindowData();
    const bool isLevel = Match().isSingleLevel();
    opponentInfo.reset();
    emoji->RefreshEmoji();
    HideAllThatComesLater();
    SetupPins();
    ShowPinPreview(0);
    const auto card = isLevel ? UIRoundPanel::Card::Level : UIRoundPanel::Card::Match;
    roundPanel->SetupPanel(Match().totalRound, card);
    if (thrown.localScoreKeeper) SetupScorePanel(EPlayer::LocalPlayer, *thrown.localScoreKeeper);
    if (thrown.remoteScoreKeeper) SetupScorePanel(EPlayer::RemotePlayer, *thrown.remoteScoreKeeper);

    // A level can be paused; a match has settings behind this button.
    pauseIcon->SetSprite(isLevel ? "glyph-pause" : "glyph-gear");
    goalPanel->SetActive(isLevel);
    localPanel->Owner().SetActive(!isLevel);
    remotePanel->Owner().SetActive(!isLevel);
    OnTriggerChat(!isLevel);
    if (isLevel)
        ShowLevel(thrown.localScoreKeeper ? thrown.localScoreKeeper->totalScore() : 0);
    else
        ShowPlayers();
    Listen();
}

void BattleWindow::HideAllThatComesLater() {
    for (Object* hidden : {&singlePause->Owner(), &velocityBoard->Owner(), &opponentTurn->Owner(),
                           &changeBall->Owner(), &changeEquip->Owner(), chooseBallTip.Get(), &alert->Owner(),
                           &emoji->Owner(), &localEmoji->Owner(), &remoteEmoji->Owner()})
        hidden->SetActive(false);
}

void BattleWindow::ShowLevel(int score) {
    const int level = Match().singleLevelId;
    Wording::Say(*levelText, [level] { return Format(LocalizeKey::levelNum(), level + 1); });
    // There is such a level, or it couldn't be played.
    SetSingleScore(score, Tables().GetLevelConfig(level)->completeScore);
}

void BattleWindow::ShowPlayers() {
    ShowPlayer(EPlayer::LocalPlayer, Player().GetPlayerInfo());
    if (Match().opponent) return ShowPlayer(EPlayer::RemotePlayer, Match().opponent->Info);
    LogError("Null opponent info");
}

void BattleWindow::Listen() {
    using Self = BattleWindow;
    signals.Clear(); // the window may be shown again without having left
    signals.Add<EGameEvent::PlayerRoundEnter>(this, &Self::OnPlayerRoundEnter);
    signals.Add<EGameEvent::CheckThrowScore>(this, &Self::OnCheckPlayerScore);
    signals.Add<EGameEvent::ChooseBallConfirm>(this, &Self::HideChooseBallTip);
    signals.Add<EGameEvent::ChooseBallLate>(this, &Self::ShowChooseBallTip);
    signals.Add<EGameEvent::TriggerBattleChangeBtn>(this, &Self::OnTriggerChangeBtn);
    signals.Add<EGameEvent::ShowPausePanel>(this, &Self::OnShowPausePanel);
    signals.Add<EGameEvent::TriggerChatBtn>(this, &Self::OnTriggerChat);
    signals.Add<EGameEvent::EmojiCallBack>(this, &Self::OnEmojiCallBack);
}

void BattleWindow::OnLeaveBegin() {
    signals.Clear();
    HideCountdownAlert();
    emoji->ResetData();
}

void BattleWindow::ShowPlayer(EPlayer player, const PlayerInfo& info) {
    Panel(player).SetPlayer(info);
    roundPanel->Row(player).SetPlayer(info);
}

void BattleWindow::SetupPins() {
    // In a match, the pins may stand in another shape than the usual triangle, the first layout.
    if (const NewMatchPlay* match = NewMatchPlay::Current())
        if (const auto layout = match->CurPinSolution()) return pins->SetPointsPos(*layout);
    const std::vector<PinSolution>& layouts = Tables().PinSolutions();
    if (!layouts.empty()) pins->SetPointsPos(layouts[0]);
}

// ---- scores

void BattleWindow::SetupScorePanel(EPlayer player, BowlingScoreKeeper& scores) {
    for (int round = 1; round < scores.totalRound(); round++)
        for (int i = 1; i <= 2; i++) {
            if (scores.GetThrowScore(round, i) < 0) continue;
            scores.SetScoreMask(round, i, scores.GetScoreMask(round, i));
            ShowThrowScore(player, round, i, scores, true);
        }
}

void BattleWindow::ShowThrowScore(EPlayer player, int round, int throwIndex, const BowlingScoreKeeper& scores,
                                  bool resetAll) {
    UIScoreRow& row = roundPanel->Row(player);
    row.SetThrow(round, throwIndex, scores);
    if (resetAll || player == EPlayer::RemotePlayer)
        row.SetRounds(scores, round);
    else
        row.AddThrow(scores, round, throwIndex);
    row.SetTotal(scores.totalScore(), player == EPlayer::LocalPlayer ? 1.f : 0.f);
    row.SetMax(scores.GetMaxReachableScore());
    Panel(player).SetTotal(scores.totalScore());
    opponentTurn->Owner().SetActive(false); // that turn is over
}

void BattleWindow::SetSingleScore(int current, int goal) { goalText->SetText(Concat(current, '/', goal)); }

void BattleWindow::ShowDeltaScore(EPlayer player, int lead) {
    ClearDeltaScore();
    roundPanel->Row(player).SetLead(lead);
}
void BattleWindow::ClearDeltaScore() {
    for (EPlayer player : kBothPlayers) roundPanel->Row(player).SetLead(0);
}

void BattleWindow::ClearScorePanel() {
    for (EPlayer player : kBothPlayers) roundPanel->Row(player).Clear();
}

void BattleWindow::ClearLastRound(const BowlingScoreKeeper& scores) {
    UIScoreRow& row = roundPanel->Row(EPlayer::LocalPlayer);
    for (int i = 1; i <= 3; i++) row.SetThrow(scores.totalRound(), i, "");
    row.SetRounds(scores, scores.totalRound());
}

// ---- the throw

void BattleWindow::SetCountdown(EPlayer player, float ratio) {
    constexpr float kOver = 1e-4f;
    Panel(player).SetCountdown(ratio);
    if (ratio < kOver) SignalMgr::Raise<EGameEvent::TriggerBattleChangeBtn>(false);
}

void BattleWindow::ShowCountdownAlert() {
    constexpr float kBlinkSeconds = 0.5f;
    HideCountdownAlert();
    alert->Owner().SetActive(true);
    alert->SetAlpha(0);
    Tween::Fade(*alert, 1, kBlinkSeconds).SetCycles(Tween::kEndless, CycleMode::Yoyo);
    ticking = AudioManager::Instance().PlayEffectSource(AudioEnum::clockTik);
}

void BattleWindow::HideCountdownAlert() {
    Tween::KillAll(*alert);
    alert->Owner().SetActive(false);
    AudioManager::EndSound(ticking);
}

void BattleWindow::ShowOpponentTurnTip() {
    constexpr double kSeconds = 2;
    AudioManager::Instance().PlayEffect(AudioEnum::close);
    opponentTurn->Show();
    opponentTip.Stop();
    opponentTip = CallAfter(*this, kSeconds, [this] { opponentTurn->Close(); });
}

void BattleWindow::ShowChangeEquipButton() {
    changeEquip->Owner().SetActive(offersAllEquipment && !isFirstMatch);
}

void BattleWindow::OnPlayerRoundEnter(EPlayer player) {
    for (EPlayer each : kBothPlayers)
        ApplyStyle(Panel(each).Owner(), each == player ? "player-throws" : "player-waits");
    roundPanel->HidePanel();
    opponentTip.Stop();
    opponentTurn->Owner().SetActive(false); // it may be the player's turn now
    if (velocityBoard->IsActive()) velocityBoard->Close();
    chooseBallTip->SetActive(false);
}

void BattleWindow::ShowChooseBallTip() { ShowChooseTip(*chooseBallTip); }
void BattleWindow::OnChangeEquip() { UIManager::Instance().ShowPopupWindow(EWindow::MatchChangeEquip); }

// ---- the opponent

void BattleWindow::OnChatClick() { UIManager::Instance().ShowBubblePopupWindow(*emoji); }

void BattleWindow::OnEmojiCallBack(int id, EmojiPlayerType player) {
    (player == EmojiPlayerType::Remote ? remoteEmoji : localEmoji)->Show(id);
}

void BattleWindow::OnClickOpponent() {
    if (!Match().opponent) return;
    if (opponentInfo) return OnViewOpponent(opponentInfo);
    auto send = [id = Match().opponent->Info.userId](auto reply) {
        return NetworkManager::ViewPlayerInfo(id, reply);
    };
    Request(send, &BattleWindow::OnViewOpponent);
}

void BattleWindow::OnViewOpponent(const std::optional<ViewPlayerInfoResponse>& reply) {
    if (!reply || !Match().opponent) return;
    opponentInfo = reply;
    opponentInfo->ball = Match().opponent->BallList; // those of this match, whatever they use by now
    opponentInfo->pin = Match().opponent->Pin;
    UIManager::Instance().ShowPopupWindow(EWindow::Profile,
                                          ShowOption::Data(ProfileWindowData{*opponentInfo}));
}

// ---- pause and the way out

std::string BattleWindow::WhatLeavingCosts() {
    const auto& hall = Match().sceneConfig;
    if (Match().matchType == EMatchType::Solo && hall) {
        const auto points = PointsOf(*hall, Player().eloScore, Tables().GetAllData<SceneConfigData>());
        return LocalizeKey::Format(points.lose > 0 ? "leave_battle_ladder" : "leave_battle_fee",
                                   GameUtil::FormatCurrency(hall->enterFee), points.lose);
    }
    if (Match().matchType == EMatchType::BigWin)
        return LocalizeKey::Format("leave_battle_bet", GameUtil::FormatCurrency(Match().betCoin));
    const bool isCup = Match().matchType == EMatchType::Tournament;
    return LocalizeKey::Get(isCup ? "leave_battle_cup" : "leave_battle");
}

void BattleWindow::OnBack() {
    if (singlePause->IsActive()) return OnKeepPlaying();
    OnPause();
}

// A match doesn't wait: its settings have a way out, which calls OnShowPausePanel.
void BattleWindow::OnPause() {
    if (!Match().isSingleLevel()) {
        UIManager::Instance().ShowPopupWindow(EWindow::BattleSetting);
        return;
    }
    Level().Pause();
    singlePause->Show();
}

// ---- in a level

void BattleWindow::OnKeepPlaying() {
    Level().Resume();
    singlePause->Hide();
}

void BattleWindow::OnSingleRetry() {
    OnKeepPlaying();
    if (Level().HasWon()) return Level().EndWon();
    Level().ReTry();
}

void BattleWindow::OnSingleGiveup() {
    OnKeepPlaying();
    if (Level().HasWon()) return Level().EndWon();
    GameUtil::EndBattle();
    UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
    GAHelper::FailSingleLevel(Match().singleLevelId);
}

// ---- in a match

void BattleWindow::OnShowPausePanel() { GameFramework::AskToLeave(WhileShown(&BattleWindow::OnLeave)); }

void BattleWindow::OnLeave() {
    NewMatchPlay* match = NewMatchPlay::Current();
    if (!match || !match->Leave()) LeaveLocally();
}

// The server can't be reached to end the match.
void BattleWindow::LeaveLocally() {
    const EMatchType type = Match().matchType;
    if (type == EMatchType::Solo) GAHelper::FailEloMatch();
    if (type != EMatchType::Tournament) return UIManager::Instance().BackToMainPage();
    GAHelper::FailTournament();
    Cups().UpdateTournamentMatchResult(false);
    GameUtil::LeaveBattleToTournament();
}

}
