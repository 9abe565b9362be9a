#include "game/core/state/GameFramework.h"

#include "engine/platform/Program.h"

namespace game {

namespace {
GameFramework* current = nullptr;
}

GameFramework::GameFramework() {
    states.statesRoot = "GameLogic.State.GameState";
    current = this;
}

GameFramework::~GameFramework() {
    if (current == this) current = nullptr;
}

StateManager* GameFramework::gameStateManager() { return current ? &current->states : nullptr; }

void GameFramework::QuitGame() { engine::QuitProgram(); }

bool IsGameState(EGameState state) {
    StateManager* states = GameFramework::gameStateManager();
    return states && states->CurrentStateName() == GetString(state);
}

}
