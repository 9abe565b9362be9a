#include "engine/platform/Program.h"
#include "engine/scene/Scene.h"

int main() {
    return engine::RunProgram({"Lanecrest"}, [] {
        engine::Scene::Load("Boot", engine::LoadMode::Single);
        engine::Scene::Load("Lane", engine::LoadMode::Additive);
    });
}
