// The part of GameFramework that lower folders need; game/boot has the rest.
#include "game/core/state/GameFramework.h"

#include "engine/platform/Program.h"
#include "game/core/state/GameState.h"

namespace game {

namespace {
GameFramework* current = nullptr;
}

GameFramework::GameFramework() {
    states.statesRoot = "GameLogic.State.GameState";
    current = this;
}

GameFramework::~GameFramework() {
    if (current == this) current = nullptr; // after a restart, the next one is there already
}

StateManager* GameFramework::gameStateManager() { return current ? &current->states : nullptr; }

void GameFramework::QuitGame() { engine::QuitProgram(); }

bool IsGameState(EGameState state) {
    StateManager* states = GameFramework::gameStateManager();
    return states && states->CurrentStateName() == GetString(state);
}

// Whoever waits for an opponent has a copy: there is one more than this as long as somebody waits.
static const std::shared_ptr<void> opponentIsAwaited = std::make_shared<int>();
std::shared_ptr<void> AwaitOpponent() { return opponentIsAwaited; }
bool PlaysWithOthers() { return IsInMatch() || opponentIsAwaited.use_count() > 1; }

}
