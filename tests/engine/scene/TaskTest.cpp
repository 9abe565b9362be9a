/*
 * Runs coroutines as tasks of an object and moves them on by frames of chosen length. How far a
 * task has come is read between frames, from a string it appends to or from the use count of a
 * pointer it holds. The object is made anew for a test, and the fixture's destructor quits the
 * world it lives in.
 */
#include "engine/scene/Task.h"

#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

class TaskTest : public testing::Test {
protected:
    ~TaskTest() override { World::Quit(); }
    void Frame(float seconds = 0.02f) { World::RunFrame(seconds); }

    Object& owner = Object::Create("owner");
};

Task Child(std::string& story) {
    story += "child, ";
    co_await NextFrame();
    story += "child ends, ";
}
TaskOf<int> Failing() {
    co_await NextFrame();
    throw std::runtime_error("no answer");
}
Task Steps(std::string& story) {
    story += "begins, ";
    co_await Child(story);
    story += "waits, ";
    co_await Seconds(0.1);
    story += "awake, ";
    co_await EndOfFrame();
    story += "asks, ";
    try {
        // The throw comes a frame later, inside the awaited coroutine, and surfaces here, so no
        // answer is added.
        const int answer = co_await Failing();
        story += std::to_string(answer);
    } catch (const std::runtime_error& fault) {
        story += fault.what();
    }
}

TEST_F(TaskTest, GoesOnStepByStep) {
    std::string story;
    const TaskHandle task = StartTask(owner, Steps(story));
    EXPECT_EQ(story, "begins, child, ") << "the first step runs at once";
    Frame();
    EXPECT_EQ(story, "begins, child, child ends, waits, ") << "in the same frame";
    Frame(0.05f);
    EXPECT_EQ(story, "begins, child, child ends, waits, ");
    // With the 0.05 s before, this makes 0.11 s, enough for the wait of 0.1 s. The end of the
    // frame falls within the same call, so "asks" is there too.
    Frame(0.06f);
    EXPECT_EQ(story, "begins, child, child ends, waits, awake, asks, ");
    EXPECT_TRUE(task.IsRunning());
    Frame();
    EXPECT_EQ(story, "begins, child, child ends, waits, awake, asks, no answer");
    EXPECT_FALSE(task.IsRunning());
}

Task Hold(std::shared_ptr<int> held) {
    co_await Seconds(1);
    *held = 2;
}

TEST_F(TaskTest, EndsWhenItsObjectIsSwitchedOff) {
    const auto held = std::make_shared<int>(1);
    StartTask(owner, Hold(held));
    EXPECT_GT(held.use_count(), 1);
    owner.SetActive(false);
    EXPECT_EQ(held.use_count(), 1) << "what it held is freed";
    EXPECT_FALSE(StartTask(owner, Hold(held)).IsRunning()) << "nothing starts now";
    owner.SetActive(true);
    // 1.5 s in all, longer than the second after which the task would write 2.
    for (int frame = 0; frame < 5; frame++) Frame(0.3f);
    EXPECT_EQ(*held, 1) << "it went on";
}

Task DestroyThenGoOn(Handle<Object> target) {
    co_await NextFrame();
    // The task destroys the object it belongs to while it is running itself.
    Destroy(*target);
    co_await NextFrame();
    ADD_FAILURE() << "went on after its end";
}

TEST_F(TaskTest, EndsWithItsObject) {
    const Handle<Object> handle = owner;
    StartTask(owner, DestroyThenGoOn(handle));
    Frame();
    EXPECT_FALSE(handle);
    Frame();
}

}
