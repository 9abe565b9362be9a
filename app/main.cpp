#include "engine/platform/Program.h"
#include "engine/scene/Scene.h"
#include "game/lobby/OfflineStart.h"

int main() {
    return engine::RunProgram({"Lanecrest"}, [] {
        engine::Scene::Load("Boot", engine::LoadMode::Single, [](engine::Scene*) { game::StartOffline(); });
    });
}
