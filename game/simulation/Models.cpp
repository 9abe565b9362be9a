#include "game/simulation/Models.h"

#include "common/GameConstDefine.h"
#include "engine/render/Library.h"
#include "engine/render/MeshView.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameLog.h"

namespace game {

using engine::Object;

Object* MakeTextured(const EquipmentData& config, Object* parent) {
    Object* model = MakeModel(config, parent);
    if (model) ApplyTexture(*model, config);
    return model;
}

Object* MakeModel(const EquipmentData& config, Object* parent) {
    const bool isPin = config.equipType == EquipType::Pin;
    std::string layout = isPin ? "Prefab/Pin/" + config.pinModel : "Prefab/Ball/" + config.resource;
    if (!engine::Layout::Exists(layout)) layout = isPin ? "Prefab/Pin/BowlingPin" : "Prefab/Ball/ball";
    Object* model = engine::Instantiate(layout, parent, false);
    if (!model) GameLog::LogErrorFormat("No model for {0}", config.resource);
    return model;
}

void ApplyTexture(const Object& model, const EquipmentData& config) {
    if (auto* mesh = model.GetInChildren<engine::MeshView>(true))
        mesh->OwnMaterial().texture = LoadTexture(config);
}

std::shared_ptr<engine::Texture> LoadTexture(const EquipmentData& config) {
    return engine::SharedTexture("textures/" + config.resource, engine::kSurfaceTexture);
}

std::string HallScene(const std::string& name) {
    const std::string scene = "Hall/" + name;
    const bool isThere = engine::Layout::Exists("Scene/" + scene); // not with ".." in its name
    return isThere ? scene : engine::Concat("Hall/", GameConstDefine::TOTURIAL_SCENE_NAME);
}

}
