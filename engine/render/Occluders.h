// Small things darken what is near them, such as the floor around a pin: each as a sphere at its foot, which
// keeps ambient light away. SceneRenderer has them found anew for each picture. Needs graphics.
#pragma once
#include "engine/render/GpuMesh.h"

namespace engine {

struct MeshItem;

class Occluders {
public:
    Occluders();
    ~Occluders();
    Occluders(const Occluders&) = delete;
    Occluders& operator=(const Occluders&) = delete;

    // Finds them among the things of a picture, and tells the lit shader of them.
    void Find(std::span<const MeshItem> items, Vec3 viewer);
    // An instance that has the occluders of the item with this index, and needs a place.
    const MeshInstance& NearTo(std::size_t item) const { return nearToItem[item]; }

private:
    void Collect(std::span<const MeshItem> items, Vec3 viewer);

    std::vector<Vec4> spheres; // place and radius, from the nearest to the viewer on; number 0 is none
    std::vector<MeshInstance> nearToItem;
    std::uint32_t buffer = 0; // OpenGL's name
};

}
