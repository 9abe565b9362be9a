// On a root object of the scene "EquipDisplayScene", where balls and pins are shown off. Windows find it with
// SceneManager::ConvertScene and show the scene while they look into it. It shows nothing yet.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class EquipDisplaySceneControl : public engine::Component {};

}
