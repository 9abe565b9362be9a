// Triangles in memory, clockwise seen from their front (left-handed world).
#pragma once
#include "engine/math/Vectors.h"

#include <cstdint>
#include <vector>

namespace engine {

struct MeshVertex {
    Vec3 position, normal;
    Vec2 uv;
};
static_assert(sizeof(MeshVertex) == 32); // files of meshes hold vertices as they lie in memory

struct MeshData {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> indices;
};

struct Bounds {
    Vec3 low{1e9f, 1e9f, 1e9f}, high{-1e9f, -1e9f, -1e9f};
    bool IsEmpty() const { return low.x > high.x; }
    void Add(Vec3 p) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
    }
};

}
