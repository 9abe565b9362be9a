// What is seen over the lane in the daily challenge and the fun modes: the score so far, the pins, the ball's
// speed, and the pause with the way out. ActivityPlay opens it and tells it what to show.
#pragma once
#include "common/records/Enums.h"
#include "engine/canvas/Button.h"
#include "game/core/signal/SignalMgr.h"
#include "game/play/battle/UIPinShapePanel.h"
#include "game/play/battle/UIRoundPanel.h"
#include "game/play/battle/VelocityBoard.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/TempWindow.h"

namespace game {

class ActivityPlay;

struct ActivityBattleData {
    FunPlayType mode{};
    const PinSolution* pins = nullptr; // of the daily challenge
    int rounds = 0;                    // of a fun mode
    engine::Handle<ActivityPlay> play; // none while the window is only looked at
};

class ActivityBattle final : public WindowBase {
public:
    static constexpr bool kIsLane = true;
    static ActivityBattleData Sample();

    // ---- the daily challenge. Both take a mask of pins.
    void ShowPinPreview(int fallen) { pins->SetPinStatus(fallen); }
    void ShowHitPinPreview(int fallen) { pins->SetHitPinStatus(fallen); }
    // ---- drunk bowling, with the card of ten pins. Rounds and throws count from 1.
    void ShowRound(int current) { scores->MarkRound(current, EPlayer::LocalPlayer); }
    void ShowThrowScore(const BowlingScoreKeeper& score, int round, int throwIndex);
    // ---- domino
    void SetDominoScore(int roundsLeft, int pins);
    // ---- strike master
    void SetStrikeMasterScore(int strikes);
    void CloseCurtain(float seconds); // hides the lane while another one is loaded
    void OpenCurtain(float seconds);

    void ShowVelocityBoard(float kmh, float ratio) { velocityBoard->Show(kmh, ratio); }

    void OnBack() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnLeaveBegin() override { signals.Clear(); }
    void ShowMode(const ActivityBattleData& shown);
    void OnPlayerRoundEnter(EPlayer) { scores->HidePanel(); }
    void OnCheckThrowScore() { scores->ShowPanel(); }
    void OnBallChosen() { tip->SetActive(false); } // it would hide the lane
    void OnChooseBall(const std::vector<EquipItem>&, const std::vector<BowlingBall*>&) {
        if (velocityBoard->IsActive()) velocityBoard->Close(); // it would hide the first ball
    }
    void OnPause();
    void OnContinue();
    void OnExit();
    void GiveUp();

    engine::Handle<ActivityPlay> play;
    Subscriptions signals;

    using Self = ActivityBattle;
    Part<UIPinShapePanel> pins{this, "pins"};
    Part<VelocityBoard> velocityBoard{this, "velocity"};
    Part<UIRoundPanel> scores{this, "scores"};
    Part<engine::Image> avatar{this, "ownAvatar"};
    Part<engine::Text> name{this, "playerName"}, roundsLeft{this, "roundsLeft"},
        number{this, "counterNumber"};
    Part<engine::Image> curtain{this, "curtain"};
    Part<> tip{this, "tipPanel"};
    Part<engine::Button> pause{this, "pause", &Self::OnPause};
    Part<TempWindow> pausePanel{this, "pausePanel"};
    Part<engine::Button> keepPlaying{this, "pausePanel/sheet/keepPlaying", &Self::OnContinue},
        exit{this, "pausePanel/sheet/exit", &Self::OnExit};
};

}
