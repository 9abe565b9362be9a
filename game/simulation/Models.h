// Balls, pins and halls as tables name them: the first one where there is no such name.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "engine/scene/Object.h"

namespace engine {
class Texture;
}

namespace game {

// A ball or pin without its texture. Switched off, like the next two; null, and logged, if it can't be made.
engine::Object* MakeModel(const EquipmentData& config, engine::Object* parent);
engine::Object* MakeBall(const EquipmentData& config);
engine::Object* MakePin(const EquipmentData& config, engine::Object* parent);
std::shared_ptr<engine::Texture> LoadTexture(const EquipmentData& config); // goes when nobody keeps it
void ApplyTexture(const engine::Object& model, const EquipmentData& config);
std::string HallScene(const std::string& name); // its scene's: no other scene can be meant

}
