// A stack of states, of which the top one is the current one. States are named by their class. Each is made
// anew when it is entered, unless CacheState has made it before: then that one is used again and again.
//
// States may call all of this, also to end themselves, since their memory is freed later.
#pragma once
#include "engine/base/Event.h"
#include "game/core/state/StateBase.h"

#include <map>
#include <optional>
#include <vector>

namespace game {

class StateManager {
public:
    explicit StateManager(StateOwner* owner = nullptr) : owner(owner) {}
    ~StateManager();
    void Dispose(); // leaves all states, the top one first

    std::string statesRoot; // where its states are registered: "GameLogic.State.GameState"

    StateBase* CurrentState() const { return stack.empty() ? nullptr : stack.back().get(); }
    std::string CurrentStateName() const { return stack.empty() ? "" : stack.back()->Name(); }
    bool ContainState(std::string_view name) const { return GetStackState(name); }
    StateBase* GetStackState(std::string_view name) const; // the topmost of that name, or null

    // Once a frame: updates all states, the top one first, and then follows the top one's request, if any.
    void Update();

    // They throw if there is no state of that name, if it is on top already, or if there is none to pop. A
    // new state that throws on entry is taken off again without OnExit, and logged; the one before goes on.
    void ChangeState(const std::string& name); // in place of the top one
    void PushState(const std::string& name);   // on top of it
    void PopState();
    void PopToState(std::string_view name); // if there is no such state, all are popped
    void PopAllState();

    void CacheState(const std::string& name); // which can then be on the stack only once
    void UncacheState(const std::string& name);

private:
    using State = std::shared_ptr<StateBase>;
    State GetState(const std::string& name) const; // the cached one, or a new one
    State CreateState(const std::string& name) const;
    bool Holds(const State& state) const; // whether it is on the stack
    void UpdateStates();
    void FollowRequestOfTop();
    std::optional<std::string> EnterOnTop(const State& next, StateBase* old);
    bool PopUntil(const std::string& name);
    State LeaveTop(); // gives the state that has left
    void Remove(const State& state);
    void FreeIfUnused(const State& state); // unless it is on the stack or cached

    StateOwner* owner;
    std::vector<State> stack;
    std::map<std::string, State> cache;
};

// An event that tells of changes in any StateManager's stack: the state on top was `old` and is `now`. Either
// is null when there is none. After PopState, `now` has resumed already; after PopToState, it will.
engine::Event<const StateManager&, StateBase* /*old*/, StateBase* /*now*/>& StateNotifier();

}
