// What a frame costs for each object that moves.
#include "engine/scene/Scene.h"

#include "tools/src/bench/Measures.h"

using namespace engine;

namespace {
// Moves its object by 1 in each update, so that no frame finds it where it was.
class Walker : public Component {
public:
    void OnUpdate() override { Owner().SetLocalPosition(Owner().LocalPosition() + Vec3{0, 0, 1}); }
};
}

static void FrameOfThousandObjects(benchmark::State& state) {
    for (int i = 0; i < 1000; i++) Object::Create("walker").Add<Walker>();
    // Begins to count only now, so that making the thousand objects stays out.
    AllocationsPerRound allocations(state);
    for (auto _ : state) World::RunFrame(0.02f);
    World::Quit();
}
BENCHMARK(FrameOfThousandObjects)->Unit(benchmark::kMicrosecond);
