// Draws a line through points of the world, which code sets.
#pragma once
#include "engine/render/Renderer.h"
#include "engine/render/Ribbon.h"

namespace engine {

class LineRenderer : public Renderer {
public:
    std::vector<Vec3> points;
    RibbonLook look;

    void Show(const Viewpoint& from, std::vector<MeshItem>& meshes, Batch& quads) override;
    COMPONENT_FIELDS()
};

}
