// The states of a throw in an online match, on the stack of NewMatchPlay. The turn's clock (BattleTimer) lies
// at the bottom, and above it what happens now:
//
//     the player's turn:    LocalChooseBall, LocalMoveBall (aims), LocalPullback (swings)
//     the opponent's turn:  RemotePrepareThrow shows all of that
//     and then in both:     ThrowPlayback, WaitEnd
#pragma once
#include "engine/base/EnumTexts.h"
#include "game/core/log/GameLog.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/play/throwing/ThrowState.h"
#include "game/simulation/TuningAssets.h"

namespace game {

// clang-format off
#define BATTLE_STATE(ROW, name) ROW(name, #name) /* each is called like its class */
#define BATTLE_STATES(ROW) \
    BATTLE_STATE(ROW, LocalBattleTimer) \
    BATTLE_STATE(ROW, RemoteBattleTimer) \
    BATTLE_STATE(ROW, LocalChooseBall) \
    BATTLE_STATE(ROW, LocalMoveBall) \
    BATTLE_STATE(ROW, LocalPullback) \
    BATTLE_STATE(ROW, ThrowPlayback) \
    BATTLE_STATE(ROW, WaitEnd) \
    BATTLE_STATE(ROW, RemotePrepareThrow)
// clang-format on
ENUM_WITH_TEXTS(EBattleState, BATTLE_STATES)

// What they share. `Base`: what one of them extends, such as ChooseBallState.
template <class Base> class MatchState : public Base {
protected:
    // Only a match has these states on its stack.
    NewMatchPlay& Play() const { return static_cast<NewMatchPlay&>(Base::Play()); }
    // How many times as fast as in truth a throw is shown.
    float Pace() const { return Play().IsOlderMatch() ? 1 : Tuning().playbackSpeedMultiplier; }
    void GoTo(EBattleState state) { this->changeToState = GetString(state); } // once all have updated
    bool HasLeft() const { return !this->changeToState.empty(); }             // another state is to follow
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
