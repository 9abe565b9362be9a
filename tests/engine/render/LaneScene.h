// A lane with pins, ball and hall, made in code, for tests and pictures of the renderer.
#pragma once
#include "engine/render/Environment.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/Material.h"
#include "engine/render/SceneRenderer.h"

class LaneScene {
public:
    explicit LaneScene(int coarse = 1); // textures that many times smaller

    engine::MeshItem& Add(engine::MeshData mesh, const engine::Material& material,
                          engine::Vec3 position = {});

    std::vector<engine::MeshItem> items;
    engine::Environment environment;
    engine::Viewpoint view; // from behind the ball
    std::size_t ball = 0;   // its item
    static constexpr engine::Vec3 kBall{0, 0.108f, 0.2f}, kHeadPin{0, 0, 6};

    std::vector<std::shared_ptr<engine::GpuMesh>> meshes; // of the items
    std::vector<std::shared_ptr<engine::Material>> materials;
};
