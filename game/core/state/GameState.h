// What the game is doing now, such as playing a match: the state on top of GameFramework's stack.
#pragma once
#include "engine/base/EnumTexts.h"

#include <memory>

namespace game {

// clang-format off
#define GAME_STATES(STATE) /* with the names of their classes; RTMatchPlay has none */ \
    STATE(Initialize, "GameInitializeState") \
    STATE(Running, "GameRunningState") \
    STATE(SinglePlay, "SinglePlayState") \
    STATE(MatchPlay, "MatchPlayState") \
    STATE(RTMatchPlay, "RTMatchPlayState") \
    STATE(Toturial, "ToturialPlayState") \
    STATE(DrunkBowling, "DrunkBowlingState") \
    STATE(DominoBowling, "DominoBowlingState") \
    STATE(StrikeMaster, "StrikeMasterState") \
    STATE(TestDataPlay, "TestDataPlayState") \
    STATE(BowlingChallenge, "BowlingChallengeState") \
    STATE(HttpMatchPlay, "HttpMatchPlayState")
// clang-format on
ENUM_WITH_TEXTS(EGameState, GAME_STATES)

bool IsGameState(EGameState state); // whether this one is on top
inline bool IsInMatch() {
    return IsGameState(EGameState::MatchPlay) || IsGameState(EGameState::HttpMatchPlay);
}

// The player counts as waiting for an opponent as long as somebody holds what this gives.
[[nodiscard]] std::shared_ptr<void> AwaitOpponent();
// Whether a match is played or awaited. Then the game goes on also while its window is minimised.
bool PlaysWithOthers();

}
