#include "engine/platform/Program.h"
#include "engine/scene/Scene.h"
#include "game/boot/OfflineStart.h"

// Given the name of a scene, it opens that instead of the game.
int main(int count, char** words) {
    return engine::RunProgram({"Lanecrest"}, [=] {
        const bool isGame = count == 1;
        engine::Scene::Load(isGame ? "Boot" : words[1], engine::LoadMode::Single, [=](engine::Scene* scene) {
            if (!scene) return engine::QuitProgram(); // the log says why
            if (isGame) game::StartOffline();
        });
    });
}
