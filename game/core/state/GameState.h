// What the program is doing: the state on top of the application's stack.
#pragma once
#include <string>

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

const std::string& GetString(EGameState state); // the name of its class
bool IsGameState(EGameState state);             // on top now

}
