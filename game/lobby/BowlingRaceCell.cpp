// The lobby's way to the race.
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/tween/Tween.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/UserFeatureManager.h"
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
        unlocked = UserFeatureManager::Instance().IsUnlocked(
            {Features::BigWin, Features::Torments, Features::SingleLevel});
        lock->SetActive(!unlocked);
        look->tone = unlocked ? 0 : 1;
        if (opening->IsPlaying()) return; // both scale the icon
        unlocked ? breath->Play() : breath->Stop(true);
    }
    void OnClick() {
        constexpr float kSeconds = 0.2f;
        // The lobby reveals one thing a visit; who has come far enough needn't wait for it.
        for (Features feature : {Features::BigWin, Features::Torments, Features::SingleLevel})
            if (UserFeatureManager::Instance().TryToUnlock(feature)) break;
        RefreshUnlockState();
        if (!unlocked) {
            if (!shake->IsPlaying()) shake->Play();
            return;
        }
        Tween::Scale(Owner(), {1.05f, 1.05f, 1}, kSeconds)
            .SetEase(Ease::InSine)
            .OnComplete(Guarded(this, [this] {
                Owner().SetLocalScale({1, 1, 1});
                UIManager::Instance().ShowWindow(EWindow::BowlingRace);
            }));
    }
    void ShowUnlock() {
        if (std::exchange(playingUnlocked, true) || !Owner().IsActive()) return;
        RefreshUnlockState();
        breath->Stop(true);
        opening->Play();
    }

    bool unlocked = false, playingUnlocked = false;
    engine::Connection unlock;
    Part<Button> enterBtn{this, ".", &BowlingRaceCell::OnClick};
    Part<> lock{this, "lock"};
    Part<CanvasGroup> look{this, "."};
    Part<MonoTransition> breath{this, "breath"}, shake{this, "shake"}, opening{this, "opening"};
};
REGISTER_COMPONENT(BowlingRaceCell)

}
