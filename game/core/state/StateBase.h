// One state of the game, of a throw or of a battle. Derived classes override the On… hooks and register:
//
//     class GameRunningState : public StateBase { … };
//     REGISTER_STATE("GameLogic.State.GameState", GameRunningState)
//
// To go elsewhere a state sets one of its requests; StateManager follows it after all states have updated.
#pragma once
#include "engine/base/Entity.h"

#include <any>
#include <memory>
#include <string>
#include <string_view>

namespace game {

// What owns a StateManager: the application or a play.
class StateOwner {
public:
    virtual ~StateOwner() = default;
};

class StateBase : public engine::Entity {
public:
    std::string changeToState, popToState, pushNewState;
    std::any param; // handed on from state to state by a change

    const std::string& Name() const; // of its class, without namespace
    bool IsState(std::string_view name) const { return Name() == name; }
    StateOwner* owner() const { return stateOwner; }

    void Enter();
    void Update() { OnUpdate(); }
    void Exit(); // once: what leaves may itself ask its states to go
    void Overlap(StateBase& newState);
    void Resume();
    void Clear(); // the requests

protected:
    virtual void OnEnter() {}
    virtual void OnUpdate() {}
    virtual void OnExit() {}
    virtual void OnOverlap(StateBase& /*newState*/) {}
    virtual void OnResume() {}

private:
    friend class StateManager;
    StateOwner* stateOwner = nullptr;
    bool isEntered = false;
    mutable std::string name;
};

namespace detail {
bool RegisterState(std::string fullName, std::shared_ptr<StateBase> (*create)());
}

#define REGISTER_STATE(root, T)                                                                              \
    namespace {                                                                                              \
    const bool registered##T = ::game::detail::RegisterState(                                                \
        root "." #T, []() -> std::shared_ptr<::game::StateBase> { return std::make_shared<T>(); });          \
    }

}
