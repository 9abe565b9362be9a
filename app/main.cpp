#include "engine/platform/Program.h"
#include "engine/scene/Scene.h"

int main() {
    return engine::RunProgram({"Lanecrest"}, [] { engine::Scene::Load("Lane", engine::LoadMode::Single); });
}
