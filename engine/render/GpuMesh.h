// Triangles on the graphics card. Like a texture, they wait in memory until they are first drawn, so that
// they can be made without graphics; then they belong to that window. All places of a mesh in a picture
// are drawn with one call.
#pragma once
#include "engine/render/MeshData.h"

#include <array>
#include <span>

namespace engine {

// One place where a mesh stands, as the shaders read it.
struct MeshInstance {
    Vec4 rows[3];                             // of its world matrix
    std::array<std::uint8_t, 16> occluders{}; // numbers of the things that darken it, up to the first 0
    void SetPlace(const Matrix& place);
};

// All of them in a picture, on the graphics card.
class MeshInstances {
public:
    MeshInstances() = default;
    ~MeshInstances();
    MeshInstances(const MeshInstances&) = delete;
    MeshInstances& operator=(const MeshInstances&) = delete;
    void Fill(std::span<const MeshInstance> instances);

private:
    friend class GpuMesh;
    std::uint32_t buffer = 0;
};

struct Box3 {
    Vec3 center, half;
};

class GpuMesh {
public:
    explicit GpuMesh(MeshData data);
    ~GpuMesh();
    GpuMesh(const GpuMesh&) = delete;
    GpuMesh& operator=(const GpuMesh&) = delete;

    Vec3 Center() const { return center; } // of the box around all vertices
    Vec3 HalfSize() const { return halfSize; }
    Box3 BoxAt(const Matrix& place) const; // around the mesh, when it stands there
    // At `count` of the places that Fill has taken, from `first` on.
    void Draw(const MeshInstances& instances, std::size_t first, std::size_t count);

private:
    void Upload();

    MeshData pending; // until it is on the card
    Vec3 center, halfSize;
    std::uint32_t vertexArray = 0; // OpenGL's name, or 0
    std::uint32_t buffers[2] = {}; // those of the vertices and of the indices
    std::uint32_t indexCount;
};

}
