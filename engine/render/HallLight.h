// The light of the scene that its object belongs to. Lamps and mirroring floors take its object's place.
#pragma once
#include "engine/render/Environment.h"
#include "engine/scene/Component.h"

namespace engine {

class Scene;

class HallLight : public Component {
public:
    Environment environment;

    // The light of a scene, else any, else the ordinary one.
    static const Environment& Find(const Scene* scene);
    void OnEnable() override;
    void OnDisable() override;
    COMPONENT_FIELDS()
};

}
