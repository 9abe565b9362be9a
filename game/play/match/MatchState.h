// What the states of an online match share. `Base`: what one of them extends, such as ChooseBallState.
#pragma once
#include "game/core/log/GameLog.h"
#include "game/play/match/EBattleState.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/play/throwing/ThrowState.h"
#include "game/simulation/TuningAssets.h"

namespace game {

template <class Base> class MatchState : public Base {
protected:
    // Only a match has these states on its stack.
    NewMatchPlay& Play() const { return static_cast<NewMatchPlay&>(Base::Play()); }
    // How many times as fast as in truth a throw is shown.
    float Pace() const { return Play().IsOlderMatch() ? 1 : Tuning().playbackSpeedMultiplier; }
    void GoTo(EBattleState state) { this->changeToState = GetString(state); } // after the next update
    bool HasLeft() const { return !this->changeToState.empty(); } // another state follows that one
    static void Drop(auto& request) {
        if (request) request->Abort();
        request.reset();
    }

    // The turn is over without a throw that counts.
    void Timeout() {
        GameLog::Log("Time out");
        Play().ThrowTimeout();
        GoTo(EBattleState::WaitEnd);
    }
};

}
