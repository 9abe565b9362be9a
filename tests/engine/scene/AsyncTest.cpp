#include "engine/scene/Async.h"

#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

Task Work(std::vector<std::string>& steps) {
    auto text = std::make_unique<std::string>("made");
    steps.push_back(
        co_await InBackground([](std::unique_ptr<std::string> text) { return *text; }, std::move(text)));
    try {
        co_await InBackground([] { throw std::runtime_error("job fault"); });
    } catch (const std::runtime_error& error) {
        steps.push_back(error.what());
    }
}

TEST(Async, TasksWaitForJobs) {
    std::vector<std::string> steps;
    Object& owner = Object::Create("owner");
    TaskHandle task = StartTask(owner, Work(steps));
    while (task.IsRunning()) World::RunFrame(0.01f);
    EXPECT_EQ(steps, (std::vector<std::string>{"made", "job fault"}));
    World::Quit();
}

}
