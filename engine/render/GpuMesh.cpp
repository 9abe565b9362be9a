#include "engine/render/GpuMesh.h"
#include "engine/base/Guard.h"
#include "engine/render/Cost.h"
#include "engine/render/Gl.h"
#include "engine/render/Window.h"

#include <cstddef>

namespace engine {

GpuMesh::GpuMesh(MeshData data)
    : pending(std::move(data)), indexCount(std::uint32_t(pending.indices.size())) {
    for (std::uint32_t index : pending.indices)
        if (index >= pending.vertices.size()) throw Fault("a mesh refers to a vertex that it doesn't have");
    Bounds bounds;
    for (const MeshVertex& v : pending.vertices) bounds.Add(v.position);
    if (bounds.IsEmpty()) return;
    center = (bounds.low + bounds.high) * 0.5f;
    halfSize = (bounds.high - bounds.low) * 0.5f;
}

Box3 GpuMesh::BoxAt(const Matrix& place) const {
    const auto reach = [&](int row) {
        const float* m = place.m + row;
        return std::abs(m[0]) * halfSize.x + std::abs(m[4]) * halfSize.y + std::abs(m[8]) * halfSize.z;
    };
    return {place.Point(center), {reach(0), reach(1), reach(2)}};
}

GpuMesh::~GpuMesh() {
    if (!vertexArray || !HasGraphics()) return;
    glDeleteVertexArrays(1, &vertexArray);
    glDeleteBuffers(2, buffers);
}

void MeshInstance::SetPlace(const Matrix& place) {
    const float* m = place.m;
    for (int i = 0; i < 3; i++) rows[i] = {m[i], m[i + 4], m[i + 8], m[i + 12]};
}

MeshInstances::~MeshInstances() {
    if (buffer && HasGraphics()) glDeleteBuffers(1, &buffer);
}

void MeshInstances::Fill(std::span<const MeshInstance> instances) {
    if (!buffer) glGenBuffers(1, &buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(instances.size_bytes()), instances.data(), GL_STREAM_DRAW);
}

// Attributes are numbered as in LitShader.cpp. Draw adds those of the instances.
void GpuMesh::Upload() {
    glGenVertexArrays(1, &vertexArray);
    glGenBuffers(2, buffers);
    glBindVertexArray(vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, pending.vertices.size() * sizeof(MeshVertex), pending.vertices.data(),
                 GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, pending.indices.size() * sizeof(std::uint32_t),
                 pending.indices.data(), GL_STATIC_DRAW);
    const auto addAttribute = [](int index, int size, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, GL_FLOAT, GL_FALSE, sizeof(MeshVertex),
                              reinterpret_cast<const void*>(offset));
    };
    addAttribute(0, 3, offsetof(MeshVertex, position));
    addAttribute(1, 3, offsetof(MeshVertex, normal));
    addAttribute(2, 2, offsetof(MeshVertex, uv));
    for (GLuint index = 3; index <= 6; index++) {
        glEnableVertexAttribArray(index);
        glVertexAttribDivisor(index, 1);
    }
    pending = {};
}

void GpuMesh::Draw(const MeshInstances& instances, std::size_t first, std::size_t count) {
    if (!indexCount) return;
    if (vertexArray)
        glBindVertexArray(vertexArray);
    else
        Upload();
    // Graphics of phones can't begin in the middle of a buffer, but the attributes can.
    glBindBuffer(GL_ARRAY_BUFFER, instances.buffer);
    const auto placeOf = [&](std::size_t offset) {
        return reinterpret_cast<const void*>(first * sizeof(MeshInstance) + offset);
    };
    for (GLuint row = 0; row < 3; row++)
        glVertexAttribPointer(3 + row, 4, GL_FLOAT, GL_FALSE, sizeof(MeshInstance),
                              placeOf(row * sizeof(Vec4)));
    static_assert(sizeof(MeshInstance::occluders) == 4 * sizeof(GLuint)); // four bytes to each number
    glVertexAttribIPointer(6, 4, GL_UNSIGNED_INT, sizeof(MeshInstance),
                           placeOf(offsetof(MeshInstance, occluders)));
    renderCost.CountDraw(std::int64_t(indexCount / 3 * count));
    glDrawElementsInstanced(GL_TRIANGLES, GLsizei(indexCount), GL_UNSIGNED_INT, nullptr, GLsizei(count));
}

}
