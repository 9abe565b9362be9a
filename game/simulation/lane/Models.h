// Balls and pins as the equipment table names them.
#pragma once
#include "engine/scene/Object.h"
#include "game/data/tables/EquipmentTables.h"

namespace game {

// Switched off. Null, and logged, when there is no such ball.
engine::Object* MakeBall(const EquipmentData& config);
engine::Object* MakePin(const EquipmentData& config, engine::Object* parent);
void LoadTexture(const EquipmentData& config); // ahead of its first use
void ApplyTexture(const engine::Object& model, const EquipmentData& config);

}
