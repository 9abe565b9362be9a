// A stack of states, the top one current. States are made by name, anew each time unless they are cached.
// Any call may come from within a state of this stack: states that leave are freed when the frame has ended.
#pragma once
#include "game/core/state/StateBase.h"

#include <map>
#include <vector>

namespace game {

class StateManager {
public:
    explicit StateManager(StateOwner* owner = nullptr) : owner(owner) {}
    ~StateManager();
    void Dispose(); // leaves all states, the top one first

    std::string statesRoot; // what the names of its states begin with: "GameLogic.State.GameState"

    StateBase* CurrentState() const { return stack.empty() ? nullptr : stack.back().get(); }
    std::string CurrentStateName() const { return stack.empty() ? "" : stack.back()->Name(); }
    bool ContainState(std::string_view name) const { return GetStackState(name); }
    StateBase* GetStackState(std::string_view name) const; // the topmost of that name

    // Once a frame: updates every state, top first, then follows at most one request of the top one.
    void Update();

    // A state that throws on entry is taken off again and the one before goes on.
    void ChangeState(const std::string& name);
    void PushState(const std::string& name);
    void PopState();
    void PopToState(std::string_view name); // a name that isn't there pops all
    void PopAllState();

    void CacheState(const std::string& name);
    void UncacheState(const std::string& name);

private:
    using State = std::shared_ptr<StateBase>;
    State GetState(const std::string& name) const;
    State CreateState(const std::string& name) const;
    bool Holds(const State& state) const;
    void LeaveTop();
    void Remove(const State& state);

    StateOwner* owner;
    std::vector<State> stack;
    std::map<std::string, State> cache;
};

}
