// The states that a throw goes through where one player throws: choose a ball, aim, swing, roll. In the
// tutorial, the player aims in PullStraightState, and StrikeReplay shows a recorded strike. In makers' test
// play, TestPlayDataPrepareThrow throws by numbers. Online matches have their own states (EBattleState).
#pragma once
#include "engine/base/EnumTexts.h"

namespace game {

// For StateManager::statesRoot.
inline constexpr const char* kThrowStates = "GameLogic.State.BowlingPlayState";

// clang-format off
#define THROW_STATES(STATE) /* with the name of its class */ \
    STATE(SingleLocalPrepare, "SinglePrepareThrowState") \
    STATE(SingleBallPullBack, "SingleBallPullBackState") \
    STATE(RealtimeBowlingMovement, "RealtimeBowlingMovementState") \
    STATE(TestPlayDataPrepareThrow, "TestPlayDataPrepareThrowState") \
    STATE(StrikeReplay, "StrikeReplayState") \
    STATE(ChooseBall, "ChooseBallState") \
    STATE(PullStraight, "PullStraightState")
// clang-format on
ENUM_WITH_TEXTS(EBowlingPlayState, THROW_STATES)

}
