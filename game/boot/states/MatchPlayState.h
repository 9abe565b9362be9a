// The state while a match against another player is played.
#pragma once
#include "game/core/state/BackgroundTime.h"
#include "game/core/state/StateBase.h"

namespace game {

class MatchPlayState : public StateBase, public BackgroundTime {
protected:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;
    // The module that plays it: NewMatchPlay, or another one that derives from it.
    virtual void CreateMatch();
    virtual void DestroyMatch();
};

}
