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
    times.clear();
}

void Trail::OnLateUpdate() {
    const Vec3 here = Owner().Position();
    const double now = Clock::GameTime();
    if (points.empty() || (here - points.back()).Length() >= step) {
        points.push_back(here);
        times.push_back(now);
    }
    const auto tooOld = std::ranges::upper_bound(times, now - seconds) - times.begin(); // so many
    points.erase(points.begin(), points.begin() + tooOld);
    times.erase(times.begin(), times.begin() + tooOld);
}

void Trail::Show(const Viewpoint& from, std::vector<MeshItem>&, Batch& quads) {
    drawn.assign(1, Owner().Position());
    drawn.insert(drawn.end(), points.rbegin(), points.rend());
    DrawRibbon(quads, *SharedMaterial(), drawn, look, from.position);
}

}
