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

struct MeshData {
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> indices;
};

}
