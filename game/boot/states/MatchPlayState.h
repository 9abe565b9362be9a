#pragma once
#include "game/core/state/BackgroundTime.h"
#include "game/core/state/StateBase.h"

namespace game {

// A match against another player.
class MatchPlayState : public StateBase, public BackgroundTime {
protected:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;
    virtual void CreateMatch();
    virtual void DestroyMatch();
};

}
