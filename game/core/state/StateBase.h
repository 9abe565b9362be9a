// One state of the game, of a throw or of a match. Derived classes override the On… functions, and register
// by name so that a StateManager can make them:
//
//     class GameRunningState : public StateBase { … };
//     REGISTER_STATE("GameLogic.State.GameState", GameRunningState)
//
// To leave for another state, a state sets one of its requests, changeToState, popToState or pushNewState,
// to that one's name. Once all states have updated, the StateManager follows the top one's request: the first
// of the three that is set. Then it clears the requests of all, even those that a state has just made in its
// OnEnter.
#pragma once
#include "engine/base/Entity.h"

#include <any>
#include <memory>
#include <string>
#include <string_view>

namespace game {

// Whoever has a StateManager: the game or a play. Its states get at it by owner().
class StateOwner {
public:
    virtual ~StateOwner() = default;
};

class StateBase : public engine::Entity {
public:
    std::string changeToState, popToState, pushNewState; // requests, see above
    std::any param;                                      // a change to another state hands it on to that

    const std::string& Name() const; // of its class, without namespace
    bool IsState(std::string_view name) const { return Name() == name; }
    StateOwner* owner() const { return stateOwner; }

protected:
    virtual void OnEnter() {}
    virtual void OnUpdate() {}
    virtual void OnExit() {}
    virtual void OnOverlap(StateBase& /*newState*/) {}
    virtual void OnResume() {}

private:
    friend class StateManager; // calls these:
    void Enter();
    void Update() { OnUpdate(); }
    void Exit(); // nothing when called again: OnExit may end the play, which then leaves all its states
    void Overlap(StateBase& newState); // another one comes to lie on top
    void Resume();                     // this one is on top again
    void Clear();                      // forgets the requests

    StateOwner* stateOwner = nullptr;
    bool isEntered = false;
    mutable std::string name; // found out on the first call of Name()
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
