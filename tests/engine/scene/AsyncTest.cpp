#include "engine/scene/Async.h"

#include "engine/scene/Scene.h"
#include "tests/engine/base/WaitUntil.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

Task AwaitJobs(std::vector<std::string>& answers) {
    auto given = std::make_unique<std::string>("made"); // which only moves
    const auto read = [](std::unique_ptr<std::string> text) { return *text; };
    answers.push_back(co_await InBackground(read, std::move(given)));
    try {
        co_await InBackground([] { throw std::runtime_error("job fault"); });
    } catch (const std::runtime_error& fault) {
        answers.push_back(fault.what());
    }
}

TEST(Async, TasksWaitForJobs) {
    std::vector<std::string> answers;
    const TaskHandle task = StartTask(Object::Create("owner"), AwaitJobs(answers));
    EXPECT_TRUE(WaitUntil([&] {
        World::RunFrame(0.01f);
        return !task.IsRunning();
    }));
    EXPECT_THAT(answers, testing::ElementsAre("made", "job fault"));
    World::Quit();
}

}
