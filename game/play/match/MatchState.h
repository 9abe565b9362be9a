// What the states of an online match have in common, on top of any state of a throw.
#pragma once
#include "game/core/log/GameLog.h"
#include "game/play/match/EBattleState.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/play/throwing/ThrowState.h"
#include "game/simulation/TuningAssets.h"

namespace game {

template <class Base> class MatchState : public Base {
protected:
    NewMatchPlay& Play() const { return static_cast<NewMatchPlay&>(Base::Play()); }
    float Pace() const { return Play().IsOlder() ? 1 : Tuning().playbackSpeedMultiplier; } // of shown throws
    void GoTo(EBattleState state) { this->changeToState = GetString(state); }

    // The turn is over without a throw that counts.
    void Timeout() {
        GameLog::Log("Time out");
        Play().ThrowTimeout();
        GoTo(EBattleState::WaitEnd);
    }
};

}
