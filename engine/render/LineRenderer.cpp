#include "engine/render/LineRenderer.h"
#include "engine/base/Fields.h"
#include "engine/render/SceneRenderer.h"

namespace engine {

REGISTER_COMPONENT(LineRenderer)

void LineRenderer::VisitFields(FieldVisitor& visitor) {
    Renderer::VisitFields(visitor);
    visitor("points", points);
    look.VisitFields(visitor);
}

void LineRenderer::Show(const Viewpoint& from, std::vector<MeshItem>&, Batch& quads) {
    DrawRibbon(quads, *SharedMaterial(), points, look, from.position);
}

}
