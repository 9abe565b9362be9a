// What cameras see of an object: the base of meshes, lines, trails and particles.
#pragma once
#include "engine/render/Material.h"
#include "engine/scene/Component.h"

namespace engine {

class Batch;
struct MeshItem;
struct Viewpoint;

class Renderer : public Component {
public:
    // The material that others may share, named in layouts. Changing it changes them all.
    const std::shared_ptr<Material>& SharedMaterial();
    const std::string& MaterialName() const { return material; }
    void SetMaterial(std::shared_ptr<Material> material);
    // This renderer's own copy, made on the first call.
    Material& OwnMaterial();

    // Adds what `from` sees: meshes to the list, quads in world places to the batch.
    virtual void Show(const Viewpoint& from, std::vector<MeshItem>& meshes, Batch& quads) = 0;

    void OnEnable() override;
    void OnDisable() override;
    COMPONENT_FIELDS()
    static const std::vector<Renderer*>& Active();

private:
    std::string material; // its name
    std::shared_ptr<Material> look;
    bool own = false;
};

}
