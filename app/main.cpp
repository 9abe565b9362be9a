#include "engine/platform/Program.h"
#include "engine/scene/Scene.h"
#include "game/lobby/OfflineStart.h"

// Given the name of a scene, it opens that instead of the game.
int main(int count, char** words) {
    return engine::RunProgram({"Lanecrest"}, [=] {
        if (count > 1)
            engine::Scene::Load(words[1], engine::LoadMode::Single);
        else
            engine::Scene::Load("Boot", engine::LoadMode::Single, [](engine::Scene*) { game::StartOffline(); });
    });
}
