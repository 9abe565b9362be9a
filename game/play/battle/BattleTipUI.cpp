#include "game/play/battle/BattleTipUI.h"

#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/transition/Transition.h"

namespace game {

REGISTER_COMPONENT(BattleTipUI)

void BattleTipUI::OnCreate() {
    for (Banner* banner : Banners()) {
        engine::Object& object = (*banner)->Owner();
        (*banner)->onComplete.Connect(this, std::function([&object] { object.SetActive(false); }));
        object.SetActive(false);
    }
}

void BattleTipUI::Clear() {
    for (Banner* banner : Banners()) (*banner)->Owner().SetActive(false);
}

void BattleTipUI::Show(Banner& shown, AudioEnum sound) {
    for (Banner* banner : Banners()) (*banner)->Owner().SetActive(banner == &shown);
    shown->Play();
    AudioManager::Instance().PlayEffect(sound);
}

void BattleTipUI::Strike() {
    Show(strike, AudioEnum::strike);
    AudioManager::Instance().PlayEffect(AudioEnum::strikeHappy);
}

void BattleTipUI::Score(int points) {
    constexpr int kSpokenBelow = 10; // by the sounds "score0" to "score9"
    static_assert(int(AudioEnum::score9) == int(AudioEnum::score0) + kSpokenBelow - 1);
    constexpr int kManyAbove = 4;
    scoreText->SetText(std::to_string(points));
    scoreEffect->SetActive(points > kManyAbove);
    const bool isSpoken = points < kSpokenBelow;
    Show(score, isSpoken ? AudioEnum(int(AudioEnum::score0) + points) : AudioEnum::None);
}

void BattleTipUI::ThrowResult(ERoundStatus status, int knocked) {
    if (knocked == 0) return Miss();
    switch (status) {
    case ERoundStatus::Strike:
        return Strike();
    case ERoundStatus::Spare:
        return Spare();
    case ERoundStatus::Score:
    case ERoundStatus::Miss:
        return Score(knocked);
    case ERoundStatus::None: // never after a throw
        engine::LogError("status None");
    }
}

static std::string RoundText(int round, bool isTieBreak) {
    return isTieBreak ? LocalizeKey::Get("battle_tie_break")
                      : engine::Format(LocalizeKey::roundIndex(), round);
}

void BattleTipUI::YourTurn(int round, bool isTieBreak) {
    ShowTurn(LocalizeKey::yourTurn(), RoundText(round, isTieBreak), "turn-local", AudioEnum::yourTurn);
}
void BattleTipUI::OpponentTurn(int round, bool isTieBreak) {
    ShowTurn(LocalizeKey::opponentTurn(), RoundText(round, isTieBreak), "turn-remote",
             AudioEnum::opponentTurn);
}

void BattleTipUI::ShowTurn(const std::string& text, const std::string& round, const char* look,
                           AudioEnum sound) {
    engine::ApplyStyle(*turnPanel, look);
    turnText->SetText(text);
    roundText->SetText(round);
    Show(turn, sound);
}

}
