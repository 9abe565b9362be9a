// Shows a mesh where its object stands, as seen by cameras that look at the object's layer.
#pragma once
#include "engine/render/Renderer.h"
#include "engine/render/SceneRenderer.h"

namespace engine {

class MeshView : public Renderer {
public:
    bool castsShadow = true;
    Reflection reflection = Reflection::Shown;

    void SetMesh(std::shared_ptr<GpuMesh> newMesh) { shape = std::move(newMesh); }
    void Show(const Viewpoint& from, std::vector<MeshItem>& meshes, Batch& quads) override;
    COMPONENT_FIELDS()

private:
    std::string mesh, coarseMesh, roughMesh; // see SharedMesh and MeshItem
    std::shared_ptr<GpuMesh> shape, coarse, rough;
};

}
