#include "engine/render/MeshView.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/Library.h"
#include "engine/scene/Object.h"

namespace engine {

DEFINE_DERIVED_FIELDS(MeshView, Renderer, mesh, coarseMesh, roughMesh, castsShadow, reflection)
REGISTER_COMPONENT(MeshView)

void MeshView::Show(const Viewpoint&, std::vector<MeshItem>& meshes, Batch&) {
    if (!shape) {
        if (mesh.empty()) return;
        shape = SharedMesh(mesh);
        if (!coarseMesh.empty()) coarse = SharedMesh(coarseMesh);
        if (!roughMesh.empty()) rough = SharedMesh(roughMesh);
    }
    meshes.push_back({shape.get(), SharedMaterial().get(), Owner().WorldMatrix(), castsShadow, reflection,
                      coarse.get(), rough.get()});
}

}
