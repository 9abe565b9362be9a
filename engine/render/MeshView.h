// Shows a mesh where its object stands.
#pragma once
#include "engine/render/Renderer.h"
#include "engine/render/SceneRenderer.h"

namespace engine {

class MeshView : public Renderer {
public:
    bool castsShadow = true;
    Reflection reflection = Reflection::Shown;

    void SetMesh(std::shared_ptr<GpuMesh> newMesh); // in place of the layout's
    void Show(const Viewpoint& from, std::vector<MeshItem>& meshes, Batch& quads) override;
    COMPONENT_FIELDS()

private:
    std::string mesh, coarseMesh, roughMesh;       // names for SharedMesh; MeshItem says what each is for
    std::shared_ptr<GpuMesh> shape, coarse, rough; // these, from when they are first shown
};

}
