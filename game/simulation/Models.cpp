#include "game/simulation/Models.h"

#include "engine/render/Library.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"

namespace game {

using engine::Object;

namespace {
Object* Make(const std::string& layout, const EquipmentData& config, Object* parent) {
    Object* model = engine::Instantiate(layout, parent, false);
    if (model)
        ApplyTexture(*model, config);
    else
        GameLog::LogErrorFormat("No model for {0}", config.resource);
    return model;
}
}

std::shared_ptr<engine::Texture> LoadTexture(const EquipmentData& config) {
    return engine::SharedTexture("textures/" + config.resource, engine::kSurfaceTexture);
}

void ApplyTexture(const Object& model, const EquipmentData& config) {
    if (auto* mesh = model.GetInChildren<engine::MeshView>(true))
        mesh->OwnMaterial().texture = LoadTexture(config);
}

Object* MakeBall(const EquipmentData& config) {
    const std::string own = "Prefab/Ball/" + config.resource;
    return Make(engine::Layout::Exists(own) ? own : "Prefab/Ball/ball", config, nullptr);
}

Object* MakePin(const EquipmentData& config, Object* parent) {
    return Make("Prefab/Pin/" + (config.pinModel.empty() ? "BowlingPin" : config.pinModel), config, parent);
}

}
