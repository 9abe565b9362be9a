/*
 * Checks a stack of named states, of which the top one can ask for changes. Each state writes the
 * calls it gets into the global `story`, and Steps returns what has been added since it was last
 * called. The global functions onEnter, onUpdate and onExit let a test act in the middle of such a
 * call. States that are left are freed by work posted to the main thread, which Steps runs before
 * it reads the story.
 */
#include "game/core/state/StateManager.h"

#include "engine/base/MainThread.h"
#include "game/core/log/GameException.h"
#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>

using namespace game;
using testing::HasSubstr;

namespace test_states {

// What the states went through: "A+" is entered, "A." is updated, "A<B" is covered by B, "A^" is on top
// again, "A-" is left.
std::string story;
std::function<void(StateBase&)> onEnter, onUpdate, onExit; // what they do then, if a test says so

class Told : public StateBase {
public:
    int visits = 0; // how often this object was entered

protected:
    void OnEnter() override {
        Tell('+');
        visits++;
        if (onEnter) onEnter(*this);
    }
    void OnUpdate() override {
        Tell('.');
        if (onUpdate) onUpdate(*this);
    }
    void OnExit() override {
        Tell('-');
        if (onExit) onExit(*this);
    }
    void OnOverlap(StateBase& over) override { story += Name() + "<" + over.Name() + " "; }
    void OnResume() override { Tell('^'); }

private:
    void Tell(char what) { story += Name() + what + " "; }
};
class A : public Told {};
class B : public Told {};
class C : public Told {};
// The group has to equal the statesRoot set by the fixture, or the names wouldn't be found.
REGISTER_STATE("Test", A)
REGISTER_STATE("Test", B)
REGISTER_STATE("Test", C)

class StateManagerTest : public testing::Test {
protected:
    StateManagerTest() {
        states.statesRoot = "Test";
        // Runs what is still posted and empties the story, so a test starts without remains of the
        // one before.
        Steps();
    }
    ~StateManagerTest() override {
        // Cleared before Dispose, which still calls OnExit on the states that are left: the
        // functions may refer to variables of a test that has ended.
        onEnter = onUpdate = onExit = nullptr;
        states.Dispose();
        engine::MainThread::RunPosted();
    }
    std::string Steps() { // the story since the last call
        engine::MainThread::RunPosted();
        return std::exchange(story, {});
    }
    Told& Top() const { return StateOf(states.CurrentStateName()); }
    // Throws if the state isn't on the stack, so a test fails with a message instead of following
    // a null pointer.
    Told& StateOf(const std::string& name) const { // of the stack; all of these are Told
        if (auto* state = dynamic_cast<Told*>(states.GetStackState(name))) return *state;
        throw engine::Fault("no such state");
    }
    CaughtLog log;
    StateOwner owner;
    // Keeps a pointer to `owner`, which is therefore declared first and destroyed later.
    StateManager states{&owner};
};

TEST_F(StateManagerTest, PushesAndPops) {
    states.PushState("A");
    states.PushState("b"); // case doesn't matter
    states.PushState("C");
    EXPECT_EQ(Top().owner(), &owner);
    EXPECT_EQ(Steps(), "A+ A<B B+ B<C C+ ");
    // C is already on top, so nothing happens.
    states.PopToState("C");
    EXPECT_EQ(Steps(), "");
    states.PopToState("A");
    // States are left from the top down, and only the one that stays is resumed: B gets no "B^" in
    // between.
    EXPECT_EQ(Steps(), "C- B- A^ ");
    states.PushState("B");
    states.PopState();
    EXPECT_EQ(Steps(), "A<B B+ B- A^ ");
    states.PushState("B");
    Steps();
    // A name that isn't on the stack empties it, which is why PopState then throws.
    states.PopToState("nowhere");
    EXPECT_EQ(Steps(), "B- A- ");
    EXPECT_THROW(states.PopState(), GameException);
    EXPECT_THROW(states.PushState("D"), GameException);
    EXPECT_THAT(log.infos, HasSubstr("[State] A overlaped by B\n"));
}

TEST_F(StateManagerTest, FollowsOneRequestOfTheTopAfterAllHaveUpdated) {
    states.PushState("A");
    states.PushState("B");
    StateOf("A").pushNewState = "C"; // not on top: lost
    StateOf("B").param = 7;
    Steps();
    onUpdate = [](StateBase& state) {
        // With both requests set, the change wins: B is left and C takes its place, without A
        // being resumed in between. C also inherits the param of B.
        if (state.IsState("B")) state.changeToState = state.pushNewState = "C";
    };
    states.Update();
    EXPECT_EQ(Steps(), "B. A. B- C+ ");
    EXPECT_EQ(std::any_cast<int>(Top().param), 7);
    states.Update();
    // Neither the push that B asked for nor that of A has been kept for later.
    EXPECT_EQ(Steps(), "C. A. ");
    EXPECT_THROW(states.PushState("C"), GameException);
    onUpdate = nullptr;
    // The request is dropped before the exception gets out, so the next Update doesn't stumble
    // over it again.
    Top().changeToState = "nowhere";
    EXPECT_THROW(states.Update(), GameException);
    states.Update(); // it has been forgotten
}

TEST_F(StateManagerTest, AStateThatFailsHoldsUpNoOther) {
    states.PushState("A");
    states.PushState("B");
    Steps();
    onUpdate = [](StateBase& state) {
        if (!state.IsState("B")) return;
        // Set before the exception, this request is still followed, and A is updated in between.
        state.popToState = "A";
        throw std::runtime_error("no ball");
    };
    states.Update();
    EXPECT_EQ(Steps(), "B. A. B- A^ ");
    EXPECT_THAT(log.faults, HasSubstr("no ball"));
}

TEST_F(StateManagerTest, GoesBackWhenAStateFailsToEnter) {
    onEnter = [](StateBase& state) {
        if (state.IsState("B")) throw std::runtime_error("no lane");
    };
    states.PushState("A");
    states.PushState("B");
    // B has never been entered fully, so there is no "B-": it is dropped and A is resumed.
    EXPECT_EQ(Steps(), "A+ A<B B+ A^ ");
    Top().changeToState = "B";
    states.Update();
    // For a change A has already been left when B fails, so it is entered again ("A+") and not
    // merely resumed ("A^").
    EXPECT_EQ(Steps(), "A. A- B+ A+ ");
    EXPECT_EQ(states.CurrentStateName(), "A");
    EXPECT_THAT(log.faults, HasSubstr("Push state B error. no lane"));
}

TEST_F(StateManagerTest, KeepsCachedStates) {
    states.CacheState("A");
    EXPECT_THROW(states.CacheState("A"), GameException);
    for (int i = 0; i < 2; i++) {
        states.PushState("A");
        states.PopAllState();
        engine::MainThread::RunPosted();
    }
    states.PushState("A");
    // The same object is used each time: two visits in the loop and this one make 3. Running the
    // posted work in the loop shows that a cached state isn't freed.
    EXPECT_EQ(Top().visits, 3);
    EXPECT_TRUE(states.ContainState("A"));
    states.PopState();
    EXPECT_FALSE(states.ContainState("A"));
    states.UncacheState("A");
    states.PushState("A");
    EXPECT_EQ(Top().visits, 1) << "another one";
}

TEST_F(StateManagerTest, AStateMayEndItself) {
    states.PushState("A");
    states.PushState("B");
    states.PushState("C");
    Steps();
    onUpdate = [&](StateBase& state) {
        if (!state.IsState("C")) return;
        // The handle is empty as soon as the state is popped, but the object itself is freed only
        // by posted work, so the running OnUpdate can still use it. B has been popped before its
        // turn and isn't updated, while A still is.
        const engine::Handle<StateBase> self(state);
        states.PopToState("A");
        EXPECT_FALSE(self);
        EXPECT_EQ(state.Name(), "C") << "its memory stays while it runs";
    };
    states.Update();
    EXPECT_EQ(Steps(), "C. C- B- A^ A. ");
}

TEST_F(StateManagerTest, AStateMayEndAll) {
    states.PushState("A");
    Steps();
    onUpdate = [&](StateBase&) { states.Dispose(); };
    states.Update();
    EXPECT_EQ(Steps(), "A. A- ");

    // The manager can be used again after Dispose.
    states.PushState("A");
    states.PushState("B");
    Steps();
    // Dispose is called while B is being left by PopState, and again from within the exit of A
    // that it causes. Still no state is left twice.
    onExit = [&](StateBase&) { states.Dispose(); };
    states.PopState();
    EXPECT_EQ(Steps(), "B- A- ") << "each once";
}

TEST_F(StateManagerTest, TellsOfEachChange) {
    std::string changes; // the former state on top and the new one, "-" for none
    const auto name = [](const StateBase* state) { return state ? state->Name() : "-"; };
    // The notifier serves all managers, so the listener has to pick out its own.
    const auto listening =
        StateNotifier().Add([&](const StateManager& whose, StateBase* old, StateBase* now) {
            if (&whose == &states) changes += name(old) + name(now) + " ";
        });
    states.PushState("A");
    states.PushState("B");
    Top().changeToState = "C";
    states.Update();
    states.PopState();
    states.PushState("B");
    states.PushState("C");
    states.PopToState("A");
    states.PopAllState();
    // Two pushes give "-A AB", the change "BC", the pop "CA" and two more pushes "AB BC".
    // PopToState tells of each step, "CB BA", although B isn't resumed, and emptying the stack
    // gives "A-".
    EXPECT_EQ(changes, "-A AB BC CA AB BC CB BA A- ");
}

}
