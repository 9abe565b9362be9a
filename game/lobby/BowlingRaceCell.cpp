// The lobby's button for the race. It stays locked until the player has come far enough for one of them.
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/tween/Tween.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/lobby/Races.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/transition/Transition.h"

using namespace engine;

namespace game {

class BowlingRaceCell final : public View {
public:
    void OnCreate() override {
        unlock = SignalMgr::Subscribe<EGameEvent::UnlockBowlingRace>(this, &BowlingRaceCell::ShowUnlock);
        opening->onComplete.Connect(this, &BowlingRaceCell::RefreshUnlockState);
    }
    void OnEnable() override { RefreshUnlockState(); }

private:
    void RefreshUnlockState() {
        unlocked = UserFeatureManager::Instance().IsUnlocked(kRaces);
        lock->SetActive(!unlocked);
        look->tone = unlocked ? 0 : 1;
        if (opening->IsPlaying()) return; // both scale the icon
        if (unlocked)
            breath->Play();
        else
            breath->Stop(true);
    }
    // The lobby has just opened one of the races. This is shown once, and only if the button is seen.
    void ShowUnlock() {
        if (playingUnlocked) return;
        playingUnlocked = true;
        if (!Owner().IsActive()) return;
        RefreshUnlockState();
        breath->Stop(true);
        opening->Play();
    }

    void OnClick() {
        UnlockNext();
        RefreshUnlockState();
        if (unlocked)
            OpenRace();
        else if (!shake->IsPlaying())
            shake->Play();
    }
    // The lobby reveals one feature at each visit. Whoever has come far enough needn't wait for that.
    static void UnlockNext() {
        for (Features race : kRaces)
            if (UserFeatureManager::Instance().TryToUnlock(race)) return;
    }
    void OpenRace() {
        constexpr float kSeconds = 0.2f;
        Tween::Scale(Owner(), {1.05f, 1.05f, 1}, kSeconds)
            .SetEase(Ease::InSine)
            .OnComplete(Guarded(this, [this] {
                Owner().SetLocalScale({1, 1, 1});
                UIManager::Instance().ShowWindow(EWindow::BowlingRace);
            }));
    }

    bool unlocked = false;
    bool playingUnlocked = false; // true from the first unlock on
    Connection unlock;
    Part<Button> enterBtn{this, ".", &BowlingRaceCell::OnClick};
    Part<> lock{this, "lock"};
    Part<CanvasGroup> look{this, "."};
    Part<MonoTransition> breath{this, "breath"}, shake{this, "shake"}, opening{this, "opening"};
};
REGISTER_COMPONENT(BowlingRaceCell)

}
