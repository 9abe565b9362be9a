#include "engine/render/MeshView.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/Library.h"
#include "engine/scene/Object.h"

namespace engine {

DEFINE_DERIVED_FIELDS(MeshView, Renderer, mesh, coarseMesh, roughMesh, castsShadow, reflection)
REGISTER_COMPONENT(MeshView)

void MeshView::SetMesh(std::shared_ptr<GpuMesh> newMesh) {
    shape = std::move(newMesh);
    coarse.reset();
    rough.reset();
}

void MeshView::Show(const Viewpoint&, std::vector<MeshItem>& meshes, Batch&) {
    if (!shape) {
        if (mesh.empty()) return;
        shape = SharedMesh(mesh);
        if (!coarseMesh.empty()) coarse = SharedMesh(coarseMesh);
        if (!roughMesh.empty()) rough = SharedMesh(roughMesh);
    }
    meshes.push_back({.mesh = shape.get(),
                      .material = SharedMaterial().get(),
                      .place = Owner().WorldMatrix(),
                      .castsShadow = castsShadow,
                      .reflection = reflection,
                      .coarse = coarse.get(),
                      .rough = rough.get()});
}

}
