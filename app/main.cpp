#include "app/Servers.h"
#include "engine/platform/Program.h"
#include "engine/scene/Scene.h"
#include "game/boot/SampleState.h"
#include "game/core/state/GameFramework.h"
#include "game/ui/framework/UIManager.h"

namespace {

engine::Task OpenInGame(game::EWindow id) {
    co_await engine::Until([] { return game::GameFramework::IsLoginSuccess; });
    if (id == game::EWindow::Toturial) co_return game::GameFramework::StartTutorial();
    game::FillSampleState();
    game::UIManager::Instance().ShowBehind(id);
    game::UIManager::Instance().ShowSample(id);
}

}

// Given the name of a scene, it opens that instead of the game; given a window, "Window/Shop", the game with
// it.
int main(int count, char** words) {
    const Servers servers;
    return engine::RunProgram({"Lanecrest"}, [=] {
        const auto window = count > 1 ? game::FindWindow(words[1]) : std::nullopt;
        const bool isGame = count == 1 || window;
        engine::Scene::Load(isGame ? "Boot" : words[1], engine::LoadMode::Single, [=](engine::Scene* scene) {
            if (!scene) return engine::FailProgram("The game's files are missing or damaged.");
            if (window) game::GameFramework::RunTask(OpenInGame(*window));
        });
    });
}
