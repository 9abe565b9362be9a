#include "engine/render/HallLight.h"
#include "engine/scene/Object.h"

namespace engine {

REGISTER_COMPONENT(HallLight)

static std::vector<HallLight*> lights;

void HallLight::VisitFields(FieldVisitor& visitor) { environment.VisitFields(visitor); }
void HallLight::OnEnable() { lights.push_back(this); }
void HallLight::OnDisable() { std::erase(lights, this); }

const Environment& HallLight::Find(const Object& camera) {
    static const Environment ordinary;
    if (lights.empty()) return ordinary;
    auto* light = camera.GetInParents<HallLight>();
    auto found = std::ranges::find_if(
        lights, [&](HallLight* l) { return l->Owner().GetScene() == camera.GetScene(); });
    if (!light) light = found == lights.end() ? lights.front() : *found;
    light->environment.center = light->Owner().Position();
    return light->environment;
}

}
