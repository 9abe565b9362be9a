/*
 * Registers a component that adds no behaviour of its own.
 */
#include "game/equipment/EquipDisplaySceneControl.h"

namespace game {

REGISTER_COMPONENT(EquipDisplaySceneControl)

}
