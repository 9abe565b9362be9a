#include "engine/render/Renderer.h"
#include "engine/render/Library.h"

namespace engine {

DEFINE_FIELDS(Renderer, material)

static std::vector<Renderer*> active;

const std::vector<Renderer*>& Renderer::Active() { return active; }
void Renderer::OnEnable() { active.push_back(this); }
void Renderer::OnDisable() { std::erase(active, this); }

const std::shared_ptr<Material>& Renderer::SharedMaterial() {
    if (!look) look = material.empty() ? std::make_shared<Material>() : engine::SharedMaterial(material);
    return look;
}

void Renderer::SetMaterial(std::shared_ptr<Material> newLook) {
    look = std::move(newLook);
    own = false;
}

Material& Renderer::OwnMaterial() {
    if (!std::exchange(own, true)) look = std::make_shared<Material>(*SharedMaterial());
    return *look;
}

}
