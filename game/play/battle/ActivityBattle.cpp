#include "game/play/battle/ActivityBattle.h"

#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/play/BowlingChallengePlay.h"

namespace game {

REGISTER_WINDOW(ActivityBattle, ActivityBattle)

namespace {
// None while the window is only looked at.
BowlingChallengePlay* Play() { return Module<BowlingChallengePlay>::Instance(); }
}

void ActivityBattle::OnEnterBegin(const std::any&) {
    pausePanel->Owner().SetActive(false);
    velocityBoard->Owner().SetActive(false);
    tip->SetActive(false); // so that it comes anew
    tip->SetActive(true);
    if (const PinSolution* shape = Module<BowlingChallengeManager>::Instance()->TodaysShape())
        pins->SetPointsPos(*shape);
    ShowPinPreview(0);
}

void ActivityBattle::OnBack() {
    AudioManager::Instance().PlayEffect(AudioEnum::back);
    pausePanel->IsActive() ? OnContinue() : OnPause();
}

void ActivityBattle::OnPause() {
    pausePanel->Show();
    if (auto play = Play()) play->Pause();
}

void ActivityBattle::OnContinue() {
    pausePanel->Hide();
    if (auto play = Play()) play->Resume();
}

void ActivityBattle::OnExit() {
    OnContinue();
    if (auto play = Play()) play->Replay();
}

}
