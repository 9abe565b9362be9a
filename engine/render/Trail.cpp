#include "engine/render/Trail.h"
#include "engine/base/Clock.h"
#include "engine/render/SceneRenderer.h"
#include "engine/scene/Object.h"

namespace engine {

REGISTER_COMPONENT(Trail)

void Trail::VisitFields(FieldVisitor& visitor) {
    Renderer::VisitFields(visitor);
    look.VisitFields(visitor);
    visitor("seconds", seconds);
    visitor("step", step);
}

void Trail::OnEnable() {
    Renderer::OnEnable();
    points.clear();
}

void Trail::OnLateUpdate() {
    const Vec3 here = Owner().Position();
    const double now = Clock::GameTime();
    if (points.empty() || (here - points.back().place).Length() >= step) points.push_back({here, now});
    std::erase_if(points, [&](const Point& point) { return point.time <= now - seconds; });
}

void Trail::Show(const Viewpoint& from, std::vector<MeshItem>&, Batch& quads) {
    drawn.assign(1, Owner().Position());
    for (std::size_t i = points.size(); i-- > 0;) drawn.push_back(points[i].place);
    DrawRibbon(quads, *SharedMaterial(), drawn, look, from.position);
}

}
