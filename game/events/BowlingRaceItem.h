// A way to compete, in the window of the race. It stays locked until the player has come far enough.
#pragma once
#include "common/tables/MatchTables.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/ui/framework/View.h"

namespace game {

class BowlingRaceItem : public View {
public:
    explicit BowlingRaceItem(Features features) : features(features) {}

    void OnCreate() override;
    void OnEnable() override;
    bool CheckLock(); // true when it is open

protected:
    virtual void ShowOnFirst();             // it has opened just now
    virtual void OnLocalizationChanged() {} // and whenever it appears

private:
    const Features features;
    engine::Connection language;
    Part<engine::Text> lockText{this, "lockText"};
    Part<engine::CanvasGroup> lockObj{this, "lockObj"};
    Part<> showAfterUnlock{this, "open"}, lockedMask{this, "lockText"};
};

}
