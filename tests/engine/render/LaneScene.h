// A lane with pins, ball and hall, made in code, for tests and pictures of the renderer.
#pragma once
#include "engine/render/Environment.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/Material.h"
#include "engine/render/SceneRenderer.h"

class LaneScene {
public:
    explicit LaneScene(int coarse = 1); // with textures so many times smaller

    static constexpr engine::Vec3 kBall{0, 0.108f, 0.2f}, kHeadPin{0, 0, 6};
    std::vector<engine::MeshItem> items;
    std::size_t ball = 0; // its place among the items
    engine::Environment environment;
    engine::Viewpoint view; // from behind the ball

    std::vector<std::shared_ptr<engine::GpuMesh>> meshes; // of the items, in their order
    std::vector<std::shared_ptr<engine::Material>> materials;

private:
    void AddLanes(int coarse);
    void AddEnd(int coarse);
    void AddArrows();
    void AddPins();
    void AddBall(int coarse);
    engine::MeshItem& Add(engine::MeshData mesh, const engine::Material& material,
                          engine::Vec3 position = {});
};
