// What is seen over the lane in online matches and single levels: the players or the level's goal, the score
// card, the pins, the ball's speed, and the way out. NewMatchPlay and SinglePlay tell it what to show.
#pragma once
#include "common/records/ProfileRecords.h"
#include "engine/canvas/Button.h"
#include "game/api/BattleRequests.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/signal/SignalMgr.h"
#include "game/play/battle/BattlePlayerPanel.h"
#include "game/play/battle/EmojiBubblePopup.h"
#include "game/play/battle/UIEmojiItem.h"
#include "game/play/battle/UIPinShapePanel.h"
#include "game/play/battle/UIRoundPanel.h"
#include "game/play/battle/VelocityBoard.h"
#include "game/ui/framework/BubblePopupWindow.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/TempWindow.h"

namespace game {

// For a play that goes on in the middle: what has been thrown so far. Without it, the window begins empty.
struct BattleWindowData {
    BowlingScoreKeeper *localScoreKeeper = nullptr, *remoteScoreKeeper = nullptr;
};

class BattleWindow final : public WindowBase {
public:
    static constexpr bool kIsLane = true;
    static inline bool isFirstMatch = false; // a guide leads the player through it
    // Only makers have a button for other balls and pins. What they choose counts in their own plays only.
    static inline bool offersAllEquipment = false;

    // ---- scores
    // Shows all rounds but the last, and notes their throws once more: a mark is found by its round's status.
    void SetupScorePanel(EPlayer player, BowlingScoreKeeper& scores);
    // Rounds and throws count from 1. `resetAll`: at once; else the pins fly to the rounds they count for.
    void ShowThrowScore(EPlayer player, int round, int throwIndex, const BowlingScoreKeeper& scores,
                        bool resetAll);
    void SetSingleScore(int current, int goal);
    void ShowRound(int current, EPlayer player = EPlayer::LocalPlayer) {
        roundPanel->MarkRound(current, player);
    }
    void ShowDeltaScore(EPlayer player, int lead); // by how much that player leads; 0: none does
    void ClearDeltaScore();
    void ClearScorePanel();
    void ClearLastRound(const BowlingScoreKeeper& scores);

    // ---- pins, by mask
    void ShowPinPreview(int fallen) { pins->SetPinStatus(fallen); }
    void ShowHitPinPreview(int fallen) { pins->SetHitPinStatus(fallen); }

    // ---- the throw
    void SetCountdown(EPlayer player, float ratio); // of the time that is left: 1 to 0
    void HideCountdown(EPlayer player) { Panel(player).HideCountdown(); }
    void ShowCountdownAlert();
    void HideCountdownAlert();
    void ShowOpponentTurnTip(); // for a moment, after a touch that can't throw
    void ShowVelocityBoard(float kmh, float ratio) { velocityBoard->Show(kmh, ratio); }
    void ShowChangeEquipButton();
    void HideChangeEquipButton() { changeEquip->Owner().SetActive(false); }

    // Asks whether to leave the match, with what the player would lose.
    static std::string WhatLeavingCosts();

    void OnCreate() override;
    void OnBack() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnLeaveBegin() override;
    void HideAllThatComesLater();
    void ShowLevel(int score);
    void ShowPlayers();
    void ShowPlayer(EPlayer player, const PlayerInfo& info);
    void SetupPins();
    void Listen();
    BattlePlayerPanel& Panel(EPlayer player) {
        return player == EPlayer::LocalPlayer ? *localPanel : *remotePanel;
    }

    void OnPlayerRoundEnter(EPlayer player);
    void OnCheckPlayerScore() { roundPanel->ShowPanel(); }
    void HideChooseBallTip() { chooseBallTip->SetActive(false); }
    void ShowChooseBallTip();
    void OnTriggerChangeBtn(bool show) { changeBall->Owner().SetActive(show); }
    void OnShowPausePanel();
    void OnTriggerChat(bool show) { chat->Owner().SetActive(show); }
    void OnEmojiCallBack(int id, EmojiPlayerType player);
    void OnChatClick();
    void OnClickOpponent();
    void OnViewOpponent(const std::optional<ViewPlayerInfoResponse>& reply);

    void OnPause();
    void OnLeave();
    void LeaveLocally();
    void OnKeepPlaying();
    void OnSingleRetry();
    void OnSingleGiveup();
    void OnChangeEquip();
    void OnChangeBall() { SignalMgr::Raise<EGameEvent::ResetBowlingBall>(); }

    std::optional<ViewPlayerInfoResponse> opponentInfo; // asked for once in a match
    engine::TaskHandle opponentTip;                     // hides it
    SoundHandle ticking;
    Subscriptions signals;

    Part<UIRoundPanel> roundPanel{this, "scores"};
    Part<UIPinShapePanel> pins{this, "pins"};
    Part<BattlePlayerPanel> localPanel{this, "localPlayer"}, remotePanel{this, "remotePlayer"};
    Part<> goalPanel{this, "goal"};
    Part<engine::Text> levelText{this, "goalLevel"}, goalText{this, "goalScore"};
    Part<engine::Image> alert{this, "alert"};
    Part<BubblePopupWindow> opponentTurn{this, "opponentTurn"};
    Part<VelocityBoard> velocityBoard{this, "velocity"};
    Part<> chooseBallTip{this, "chooseBall"};
    Part<EmojiBubblePopup> emoji{this, "emoji"};
    Part<UIEmojiItem> localEmoji{this, "localEmoji"}, remoteEmoji{this, "remoteEmoji"};
    Part<engine::Button> chat{this, "chat", &BattleWindow::OnChatClick};
    Part<engine::Button> opponentButton{this, "remotePlayer", &BattleWindow::OnClickOpponent};
    Part<engine::Button> pause{this, "pause", &BattleWindow::OnPause};
    Part<engine::Image> pauseIcon{this, "pause/icon"};
    Part<engine::Button> changeEquip{this, "changeEquip", &BattleWindow::OnChangeEquip};
    Part<engine::Button> changeBall{this, "changeBall", &BattleWindow::OnChangeBall};
    Part<TempWindow> singlePause{this, "singlePause"};
    Part<engine::Button> giveUp{this, "singlePause/sheet/giveUp", &BattleWindow::OnSingleGiveup};
    Part<engine::Button> retry{this, "singlePause/sheet/retry", &BattleWindow::OnSingleRetry};
    Part<engine::Button> keepPlaying{this, "singlePause/sheet/keepPlaying", &BattleWindow::OnKeepPlaying};
};

}
