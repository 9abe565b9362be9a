// The settings that a player can change during a play, and the way out of it.
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

namespace {

// Holds no settings of its own: a toggle acts on AudioManager at once, so there is nothing to
// confirm or undo on closing.
class BattleSettingWindow final : public WindowBase {
public:
    static constexpr bool kIsForLane = true;
    static constexpr EWindow kBehind = EWindow::Battle;

    void OnCreate() override { version->SetText("v" + SysInfo::version); }

private:
    void OnEnterBegin(const std::any&) override {
        // Read anew at each opening, since AudioManager owns the state and the toggles only mirror
        // it.
        sound->Set(AudioManager::Instance().IsSoundOn(), false);
        music->Set(AudioManager::Instance().IsMusicOn(), false);
    }
    // On and off are volumes here, 1 or 0 with nothing between, so switching the sound on gives
    // full volume.
    void OnToggleSfx(bool on) { AudioManager::Instance().SetSoundVolume(on ? 1 : 0); }
    void OnToggleMusic(bool on) { AudioManager::Instance().SetMusicVolume(on ? 1 : 0); }
    void OnLanguage() { UIManager::Instance().ShowPopupWindow(EWindow::LanguageSetting); }
    void OnExitClick() {
        // Close is called before the signal, so that whatever the play opens in answer comes after
        // this window was told to go.
        Close();
        SignalMgr::Raise<EGameEvent::ShowPausePanel>(); // the play asks whether to leave
    }

    Part<Toggle> sound{this, "sound", &BattleSettingWindow::OnToggleSfx},
        music{this, "music", &BattleSettingWindow::OnToggleMusic};
    Part<Button> language{this, "language", &BattleSettingWindow::OnLanguage},
        exit{this, "exit", &BattleSettingWindow::OnExitClick};
    Part<Text> version{this, "version"};
};
REGISTER_WINDOW(BattleSetting, BattleSettingWindow, Popup, "Popup/BattleSettingWnd", "战斗中系统设置界面")

}

}
