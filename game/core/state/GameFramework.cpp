// GameState.h, and the part of GameFramework that needs no higher folders; game/boot has the rest.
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

static std::weak_ptr<void> awaiting; // held by all who wait for an opponent
std::shared_ptr<void> AwaitOpponent() {
    std::shared_ptr<void> shared = awaiting.lock();
    if (!shared) shared = std::make_shared<int>();
    awaiting = shared;
    return shared;
}
bool PlaysWithOthers() { return IsInMatch() || !awaiting.expired(); }

}
