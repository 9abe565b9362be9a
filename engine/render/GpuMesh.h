// Triangles on the graphics card; like a texture they wait in memory until the first use.
#pragma once
#include "engine/render/MeshData.h"

namespace engine {

class GpuMesh {
public:
    explicit GpuMesh(MeshData data);
    ~GpuMesh();
    GpuMesh(const GpuMesh&) = delete;
    GpuMesh& operator=(const GpuMesh&) = delete;

    // The box around all vertices.
    Vec3 Center() const { return center; }
    Vec3 HalfSize() const { return halfSize; }
    void Draw();

private:
    MeshData pending;
    Vec3 center, halfSize;
    std::uint32_t vertexArray = 0, buffers[2] = {}, indexCount;
};

}
