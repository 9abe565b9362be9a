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
    if (current == this) current = nullptr;
}

StateManager* GameFramework::gameStateManager() { return current ? &current->states : nullptr; }

void GameFramework::QuitGame() { engine::QuitProgram(); }

bool IsGameState(EGameState state) {
    StateManager* states = GameFramework::gameStateManager();
    return states && states->CurrentStateName() == GetString(state);
}

static const std::shared_ptr<void> awaited = std::make_shared<int>();
std::shared_ptr<void> AwaitOpponent() { return awaited; }
bool PlaysWithOthers() { return IsInMatch() || awaited.use_count() > 1; }

}
