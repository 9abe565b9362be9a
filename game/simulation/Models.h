// Makes the visible balls and pins that tables name, and finds the scenes of halls: the usual ones, where the
// game has no such model or hall.
#pragma once
#include "common/tables/EquipmentTables.h"
#include "engine/scene/Object.h"

namespace engine {
class Texture;
}

namespace game {

// ---- balls and pins. They are made hidden; if that fails, it is logged and the result is null.
engine::Object* MakeModel(const EquipmentData& config, engine::Object* parent); // without its texture
engine::Object* MakeTextured(const EquipmentData& config, engine::Object* parent);
void ApplyTexture(const engine::Object& model, const EquipmentData& config);
std::shared_ptr<engine::Texture> LoadTexture(const EquipmentData& config); // unloaded when nobody keeps it

// The name of a hall's scene. Only halls can be found by it, whatever the table says.
std::string HallScene(const std::string& name);

}
