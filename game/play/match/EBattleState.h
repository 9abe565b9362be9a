// The states of an online match. Two at least are there during a throw: the clock below, and above it what
// happens now.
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
