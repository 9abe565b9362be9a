// What is seen over the lane in the daily challenge and the fun modes: how it stands, the speed, pause.
#pragma once
#include "common/records/Enums.h"
#include "engine/canvas/Button.h"
#include "game/play/battle/UIPinShapePanel.h"
#include "game/play/battle/VelocityBoard.h"
#include "game/ui/framework/WindowBase.h"
#include "game/ui/framework/widgets/TempWindow.h"

namespace game {

class ActivityPlay;

struct ActivityBattleData {
    FunPlayType mode{};
    const PinSolution* pins = nullptr; // of the daily challenge
    engine::Handle<ActivityPlay> play; // none while the window is only looked at
};

class ActivityBattle final : public WindowBase {
public:
    static ActivityBattleData Sample();

    // By mask.
    void ShowPinPreview(int fallen) { pins->SetPinStatus(fallen); }
    void ShowHitPinPreview(int fallen) { pins->SetHitPinStatus(fallen); }
    void ShowVelocityBoard(float kmh, float ratio) { velocityBoard->Show(kmh, ratio); }

    void OnBack() override;

private:
    void OnEnterBegin(const std::any& data) override;
    void OnPause();
    void OnContinue();
    void OnExit();

    engine::Handle<ActivityPlay> play;

    using Self = ActivityBattle;
    Part<UIPinShapePanel> pins{this, "pins"};
    Part<VelocityBoard> velocityBoard{this, "velocity"};
    Part<> tip{this, "tip"};
    Part<engine::Button> pause{this, "pause", &Self::OnPause};
    Part<TempWindow> pausePanel{this, "pausePanel"};
    Part<engine::Button> keepPlaying{this, "pausePanel/sheet/keepPlaying", &Self::OnContinue},
        exit{this, "pausePanel/sheet/exit", &Self::OnExit};
};

}
