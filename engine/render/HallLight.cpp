#include "engine/render/HallLight.h"
#include "engine/scene/Object.h"

namespace engine {

REGISTER_COMPONENT(HallLight)

static std::vector<HallLight*> lights; // the active ones

void HallLight::VisitFields(FieldVisitor& visitor) { environment.VisitFields(visitor); }
void HallLight::OnEnable() { lights.push_back(this); }
void HallLight::OnDisable() { std::erase(lights, this); }

const Environment& HallLight::For(const Object& camera) {
    static const Environment ordinary;
    if (lights.empty()) return ordinary;
    HallLight* light = camera.GetInParents<HallLight>();
    if (!light || !light->IsActive()) {
        const auto isInScene = [&](auto* each) { return each->Owner().GetScene() == camera.GetScene(); };
        const auto found = std::ranges::find_if(lights, isInScene);
        light = found == lights.end() ? lights.front() : *found;
    }
    light->environment.center = light->Owner().Position();
    return light->environment;
}

}
