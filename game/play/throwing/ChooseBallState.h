// The player picks one of three balls.
#pragma once
#include "engine/base/Event.h"
#include "game/play/throwing/ThrowState.h"

namespace game {

class ChooseBallState : public ThrowState {
protected:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

    virtual void OnChooseBall(int ballIndex);
    virtual void OnChooseBallComplete(); // it has rolled to the start spot

private:
    bool confirmed = false;
    float waited = 0;
    engine::Connection click, complete;
};

}
