// The states of a throw in an online match, on the stack of NewMatchPlay. The turn's clock (BattleTimer) lies
// at the bottom, and above it what happens now:
//
//     the player's turn:    LocalChooseBall, LocalMoveBall (aims), LocalPullback (swings)
//     the opponent's turn:  RemotePrepareThrow shows all of that
//     and then in both:     ThrowPlayback, WaitEnd
#pragma once
#include "engine/base/EnumTexts.h"

namespace game {

inline constexpr const char* kBattleStates = "GameLogic.State.BattleState";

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

}
