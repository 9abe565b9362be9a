// Balls and pins as the equipment table names them.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "engine/scene/Object.h"

namespace engine {
class Texture;
}

namespace game {

// Switched off. Null, and logged, when there is no such ball.
engine::Object* MakeBall(const EquipmentData& config);
engine::Object* MakePin(const EquipmentData& config, engine::Object* parent);
std::shared_ptr<engine::Texture> LoadTexture(const EquipmentData& config); // goes when nobody keeps it
void ApplyTexture(const engine::Object& model, const EquipmentData& config);

}
