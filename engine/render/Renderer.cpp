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
    isOwn = false;
}

Material& Renderer::OwnMaterial() {
    if (!isOwn) look = std::make_shared<Material>(*SharedMaterial());
    isOwn = true;
    return *look;
}

}
