// What the program is doing: the state on top of the stack.
#pragma once

namespace game {

enum class EGameState {
    Initialize,
    Running,
    SinglePlay,
    MatchPlay,
    RTMatchPlay,
    Toturial,
    DrunkBowling,
    DominoBowling,
    StrikeMaster,
    TestDataPlay,
    BowlingChallenge
};

inline EGameState currentGameState = EGameState::Initialize;

}
