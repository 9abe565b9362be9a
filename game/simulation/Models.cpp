#include "game/simulation/Models.h"

#include "engine/render/Library.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"

namespace game {

using engine::Object;

Object* MakeModel(const EquipmentData& config, Object* parent) {
    std::string layout = "Prefab/Ball/" + config.resource;
    if (config.equipType == EquipType::Pin)
        layout = "Prefab/Pin/" + (config.pinModel.empty() ? "BowlingPin" : config.pinModel);
    else if (!engine::Layout::Exists(layout))
        layout = "Prefab/Ball/ball";
    Object* model = engine::Instantiate(layout, parent, false);
    if (!model) GameLog::LogErrorFormat("No model for {0}", config.resource);
    return model;
}

std::shared_ptr<engine::Texture> LoadTexture(const EquipmentData& config) {
    return engine::SharedTexture("textures/" + config.resource, engine::kSurfaceTexture);
}

void ApplyTexture(const Object& model, const EquipmentData& config) {
    if (auto* mesh = model.GetInChildren<engine::MeshView>(true))
        mesh->OwnMaterial().texture = LoadTexture(config);
}

static Object* Make(const EquipmentData& config, Object* parent) {
    Object* model = MakeModel(config, parent);
    if (model) ApplyTexture(*model, config);
    return model;
}
Object* MakeBall(const EquipmentData& config) { return Make(config, nullptr); }
Object* MakePin(const EquipmentData& config, Object* parent) { return Make(config, parent); }

}
