// What cameras see of an object: the base of MeshView, LineRenderer, Trail and Particles.
#pragma once
#include "engine/render/Material.h"
#include "engine/scene/Component.h"

namespace engine {

class Batch;
struct MeshItem;
struct Viewpoint;

class Renderer : public Component {
public:
    // Others may have the same one: changing it changes them all.
    const std::shared_ptr<Material>& SharedMaterial();
    const std::string& MaterialName() const { return material; } // as the layout says
    void SetMaterial(std::shared_ptr<Material> material);
    Material& OwnMaterial(); // a copy that only this renderer has; made on the first call

    // Adds what is seen from there: meshes to the list, or quads to the batch, in places of the world.
    virtual void Show(const Viewpoint& from, std::vector<MeshItem>& meshes, Batch& quads) = 0;

    void OnEnable() override;
    void OnDisable() override;
    COMPONENT_FIELDS()
    static const std::vector<Renderer*>& Active(); // changes with each that is switched on or off

private:
    std::string material;           // its name, which is read once; see SharedMaterial in Library.h
    std::shared_ptr<Material> look; // that material, or another; null until it is asked for
    bool isOwn = false;
};

}
