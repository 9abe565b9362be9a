// The light of its object's scene, and first of all of the cameras below the object. Lamps and mirroring
// floors are placed by the object's position.
#pragma once
#include "engine/render/Environment.h"
#include "engine/scene/Component.h"

namespace engine {

class HallLight : public Component {
public:
    Environment environment; // its centre is set anew for each picture

    // What a camera sees: the light above it, else that of its scene, else any other, else an ordinary one.
    static const Environment& For(const Object& camera);
    void OnEnable() override;
    void OnDisable() override;
    COMPONENT_FIELDS()
};

}
