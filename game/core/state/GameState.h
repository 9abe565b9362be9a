// What the program is doing: the state on top of the application's stack.
#pragma once
#include "engine/base/EnumTexts.h"

#include <memory>

namespace game {

// clang-format off
#define GAME_STATES(STATE) /* with the name of its class */ \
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

bool IsGameState(EGameState state); // on top now
inline bool IsInMatch() {
    return IsGameState(EGameState::MatchPlay) || IsGameState(EGameState::HttpMatchPlay);
}

// As long as somebody holds this, the player waits for an opponent.
[[nodiscard]] std::shared_ptr<void> AwaitOpponent();
bool PlaysWithOthers(); // or waits for them: the game goes on while its window is minimised

}
