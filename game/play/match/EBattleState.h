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
#define BATTLE_STATES(STATE) /* with the name of its class */ \
    STATE(LocalBattleTimer, "LocalBattleTimer") \
    STATE(RemoteBattleTimer, "RemoteBattleTimer") \
    STATE(LocalChooseBall, "LocalChooseBall") \
    STATE(LocalMoveBall, "LocalMoveBall") \
    STATE(LocalPullback, "LocalPullback") \
    STATE(ThrowPlayback, "ThrowPlayback") \
    STATE(WaitEnd, "WaitEnd") \
    STATE(RemotePrepareThrow, "RemotePrepareThrow")
// clang-format on
ENUM_WITH_TEXTS(EBattleState, BATTLE_STATES)

}
