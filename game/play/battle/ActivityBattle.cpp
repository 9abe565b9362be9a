#include "game/play/battle/ActivityBattle.h"

#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/play/ActivityPlay.h"

namespace game {

REGISTER_WINDOW(ActivityBattle, ActivityBattle)

ActivityBattleData ActivityBattle::Sample() {
    return {FunPlayType::BowlingChallenge, &Module<GameDataHub>::Instance()->GetAllData<PinSolution>()[0]};
}

void ActivityBattle::OnEnterBegin(const std::any& data) {
    if (auto* given = OpenedWith<ActivityBattleData>(data)) {
        play = given->play;
        if (given->pins) pins->SetPointsPos(*given->pins);
        ShowPinPreview(0);
    }
    pausePanel->Owner().SetActive(false);
    velocityBoard->Owner().SetActive(false);
    tip->SetActive(false); // so that it comes anew
    tip->SetActive(true);
}

void ActivityBattle::OnBack() {
    AudioManager::Instance().PlayEffect(AudioEnum::back);
    pausePanel->IsActive() ? OnContinue() : OnPause();
}

void ActivityBattle::OnPause() {
    pausePanel->Show();
    if (play) play->Pause();
}

void ActivityBattle::OnContinue() {
    pausePanel->Hide();
    if (play) play->Resume();
}

void ActivityBattle::OnExit() {
    OnContinue();
    if (play) play->Leave();
}

}
