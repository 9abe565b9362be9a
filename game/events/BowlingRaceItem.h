// An entry of the window of the race, where players choose between bets, cups and levels. It stays locked
// until the player has come far enough. Each kind derives from this, in the .cpp.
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

protected:
    // Fills an entry with what it shows once it is open: whenever it appears, and in another language.
    virtual void OnLocalizationChanged() {}

private:
    void CheckLock();   // opens it if the player has come far enough
    void ShowOnFirst(); // the first time that it is open, the lock fades away

    const Features features; // the one that opens it
    engine::Connection language;
    Part<engine::Text> lockText{this, "lockText"};                      // how the entry is opened
    Part<engine::CanvasGroup> lockObj{this, "lockObj"};                 // the lock, which covers the entry
    Part<> showAfterUnlock{this, "open"}, lockedMask{this, "lockText"}; // one of them is seen
};

}
