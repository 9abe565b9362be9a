// The light of the scene that its object belongs to, or only for cameras below its object. Lamps and
// mirroring floors take its object's place.
#pragma once
#include "engine/render/Environment.h"
#include "engine/scene/Component.h"

namespace engine {

class HallLight : public Component {
public:
    Environment environment;

    // The one above the camera, else that of its scene, else any, else the ordinary one.
    static const Environment& Find(const Object& camera);
    void OnEnable() override;
    void OnDisable() override;
    COMPONENT_FIELDS()
};

}
