/*
 * Makes states by name from a table of factories, and runs them as a stack. Each frame updates a
 * snapshot of the stack, then turns the top state's request into a change, pop or push. These
 * enter, exit, overlap or resume the states concerned and tell the listeners; a failed entry is
 * undone. A state is held by shared pointers in the stack, the cache and local variables, and is
 * expired only once neither stack nor cache has it.
 */
#include "game/core/state/StateManager.h"

#include "engine/base/TypeName.h"
#include "game/core/log/GameException.h"
#include "game/core/log/GameLog.h"
#include "game/core/util/FreeLater.h"
#include "game/core/util/Util.h"

namespace game {

namespace {

constexpr const char* kTag = "State";

// By full name: "GameLogic.State.GameState.GameRunningState".
using StateFactories = std::map<std::string, std::shared_ptr<StateBase> (*)(), Util::IgnoringCase>;
// A local static is built on first use, so registrations from other source files can run in any
// order.
StateFactories& AllFactories() { // registration fills it before main()
    static StateFactories factories;
    return factories;
}

// Listeners get a plain pointer, so callers must hold a shared one to `old` until this returns.
void TellChange(const StateManager& states, StateBase* old) {
    StateNotifier().Raise(states, old, states.CurrentState());
}

}

engine::Event<const StateManager&, StateBase*, StateBase*>& StateNotifier() {
    static engine::Event<const StateManager&, StateBase*, StateBase*> notifier;
    return notifier;
}

bool detail::RegisterState(std::string fullName, std::shared_ptr<StateBase> (*create)()) {
    // The first registration of a name stays; a later one changes nothing and gives false.
    return AllFactories().emplace(std::move(fullName), create).second;
}

// ---- a state

const std::string& StateBase::Name() const {
    // Found out on demand because typeid gives the derived class only once construction has got
    // that far.
    if (name.empty()) name = engine::SimpleTypeName(typeid(*this));
    return name;
}

void StateBase::Enter() {
    // Set before OnEnter, so that a state which ends itself in there still gets its OnExit.
    isEntered = true;
    GameLog::Log(kTag, Name() + " enter");
    OnEnter();
}

void StateBase::Exit() {
    if (!isEntered) return;
    // Reset before OnExit, so that a nested call returns at once.
    isEntered = false;
    GameLog::Log(kTag, Name() + " exit");
    OnExit();
}

void StateBase::Resume() {
    GameLog::Log(kTag, Name() + " resume");
    OnResume();
}

void StateBase::Overlap(StateBase& newState) {
    GameLog::Log(kTag, Name() + " overlaped by " + newState.Name());
    OnOverlap(newState);
}

void StateBase::Clear() {
    changeToState.clear();
    popToState.clear();
    pushNewState.clear();
}

// ---- making and freeing states

StateManager::~StateManager() { Dispose(); }

void StateManager::Dispose() {
    while (!stack.empty()) LeaveTop();
    // The exchange empties the cache first; otherwise FreeIfUnused would find each state still
    // cached and keep it.
    for (const auto& [name, state] : std::exchange(cache, {})) FreeIfUnused(state);
}

StateManager::State StateManager::CreateState(const std::string& name) const {
    const std::string fullName = statesRoot + "." + name;
    const auto found = AllFactories().find(fullName);
    if (found == AllFactories().end()) throw GameException("Unknow state type " + fullName);
    const auto create = found->second;
    State state = create();
    state->stateOwner = owner;
    return state;
}

StateManager::State StateManager::GetState(const std::string& name) const {
    const auto cached = cache.find(name);
    if (cached == cache.end()) return CreateState(name);
    const State& state = cached->second;
    // A cached state that is on top passes, and the callers then refuse it with their own message.
    if (Holds(state) && state != stack.back()) throw GameException("State is on the stack already " + name);
    return state;
}

void StateManager::CacheState(const std::string& name) {
    if (cache.contains(name)) throw GameException("Already cache state " + name);
    cache[name] = CreateState(name);
    GameLog::Log(kTag, "Cache state " + name);
}

void StateManager::UncacheState(const std::string& name) {
    // Taken out before the check below. A state that is still on the stack lives on, and is freed
    // when it leaves that.
    const auto cached = cache.extract(name);
    if (!cached) return;
    GameLog::Log(kTag, "Uncache state " + name);
    FreeIfUnused(cached.mapped());
}

// ---- the stack

StateBase* StateManager::GetStackState(std::string_view name) const {
    const auto found =
        std::find_if(stack.rbegin(), stack.rend(), [&](const State& state) { return state->IsState(name); });
    return found == stack.rend() ? nullptr : found->get();
}

bool StateManager::Holds(const State& state) const {
    return std::find(stack.begin(), stack.end(), state) != stack.end();
}

StateManager::State StateManager::LeaveTop() {
    // The copy keeps the state alive through OnExit, which may change the stack itself. Remove
    // therefore looks for this very state instead of popping whatever is last.
    const State top = stack.back();
    engine::RunGuarded("state exit", [&] { top->Exit(); });
    Remove(top);
    return top;
}

void StateManager::Remove(const State& state) {
    std::erase(stack, state);
    FreeIfUnused(state);
}

// Callers take the state off the stack or out of the cache first, or this does nothing.
void StateManager::FreeIfUnused(const State& state) {
    const auto isIt = [&](const auto& cached) { return cached.second == state; };
    if (Holds(state) || std::ranges::any_of(cache, isIt)) return;
    state->Expire();
    FreeLater(state);
}

// Puts the state on top. If it throws, or a listener does, it is taken off again, and this says why.
std::optional<std::string> StateManager::EnterOnTop(const State& next, StateBase* old) {
    // On the stack before it enters, so that OnEnter already finds itself as the current state.
    stack.push_back(next);
    try {
        next->Enter();
        TellChange(*this, old);
    } catch (const std::exception& error) {
        // No Exit here, even if OnEnter went well and a listener threw.
        Remove(next);
        return error.what();
    }
    return {};
}

void StateManager::Update() {
    UpdateStates();
    // The updates may have popped everything, and the next step needs a top.
    if (stack.empty()) return;
    FollowRequestOfTop();
    for (const State& state : stack) state->Clear();
}

void StateManager::UpdateStates() {
    // The copies also keep states alive while they are updated. One that an earlier update removed
    // is skipped; one that was added waits for the next frame.
    const std::vector<State> states = stack; // an update may change the stack
    // A state that throws in each frame must not hold up the others, which may lead out of it.
    for (auto state = states.rbegin(); state != states.rend(); ++state)
        if (Holds(*state)) engine::RunGuarded("state update", [&] { (*state)->Update(); });
}

void StateManager::FollowRequestOfTop() {
    const State top = stack.back();
    // Copied, since Clear empties the originals and the state itself may go while its request is
    // followed.
    const std::string change = top->changeToState, pop = top->popToState, push = top->pushNewState;
    top->Clear(); // if it can't be followed, it must not be tried again in each frame
    if (!change.empty()) {
        GameLog::Log(kTag, top->Name() + " decide change to state " + change);
        ChangeState(change);
    } else if (!pop.empty()) {
        GameLog::Log(kTag, top->Name() + " decide pop to state " + pop);
        PopToState(pop);
    } else if (!push.empty()) {
        GameLog::Log(kTag, top->Name() + " decide push new state " + push);
        PushState(push);
    }
}

void StateManager::ChangeState(const std::string& name) {
    const State old = stack.empty() ? nullptr : stack.back();
    // Looked up before anything is touched: an unknown name throws while the old state is still
    // entered and in place.
    const State next = GetState(name);
    GameLog::Log(kTag, "Change state " + (old ? old->Name() : "Empty") + " ==> " + name);
    if (old && next->IsState(old->Name())) throw GameException("Change to a same state " + name);
    if (old) {
        engine::RunGuarded("state exit", [&] { old->Exit(); });
        // Off the stack but not freed yet, because a failed entry brings it back.
        std::erase(stack, old);
    }
    // With no old state this also wipes what a cached state kept from its last use.
    next->param = old ? old->param : std::any();
    const auto fault = EnterOnTop(next, old.get());
    // With A, B on the stack and a change to C that throws, B has exited and C is off again; B
    // then enters anew, rather than resuming, and the stack is A, B as before.
    if (fault && old) {
        engine::RunGuarded("state enter", [&] { old->Enter(); });
        stack.push_back(old);
    }
    if (fault) GameLog::LogError("Change to state " + name + " error " + *fault);
    if (old) FreeIfUnused(old); // unless it is back, which `next` may also have done
}

void StateManager::PushState(const std::string& name) {
    const State old = stack.empty() ? nullptr : stack.back();
    const State next = GetState(name);
    GameLog::Log(kTag, "Push state " + name);
    if (old) {
        // Only the top is compared. Further down, the same name may occur again, unless the state
        // is cached.
        if (old->IsState(next->Name()))
            throw GameException("push state is same as current top state " + name);
        old->Overlap(*next);
    }
    const auto fault = EnterOnTop(next, old.get());
    if (!fault) return;
    // Makes up for the Overlap above. The failed state may have removed the old one in its
    // OnEnter, hence the check.
    if (old && Holds(old)) old->Resume();
    GameLog::LogError("Push state " + name + " error. " + *fault);
}

// The next three log without kTag: a text alone is a line's tag itself.
void StateManager::PopState() {
    GameLog::Log("Pop state " + (stack.empty() ? "Null" : stack.back()->Name()));
    if (stack.empty()) throw GameException("Pop empty state");
    // Holding the state that left keeps it valid for the listeners below.
    const State old = LeaveTop();
    if (!stack.empty()) stack.back()->Resume();
    TellChange(*this, old.get());
}

void StateManager::PopToState(std::string_view name) {
    GameLog::Log("Pop to state " + std::string(name));
    // If the named state is on top already, nothing is popped and it gets no OnResume.
    if (PopUntil(std::string(name)) && !stack.empty()) stack.back()->Resume();
}

void StateManager::PopAllState() {
    GameLog::Log("Pop all state");
    PopUntil(""); // which no state is called
}

// Tells whether there were any to pop. `name` is a copy: the original may belong to a state that leaves.
bool StateManager::PopUntil(const std::string& name) {
    bool hasPopped = false;
    // With A, B, C, D and the name B, listeners hear of D to C, then C to B. C isn't resumed in
    // between; only B is, by PopToState.
    while (!stack.empty() && !stack.back()->IsState(name)) {
        const State old = LeaveTop();
        TellChange(*this, old.get());
        hasPopped = true;
    }
    return hasPopped;
}

}
