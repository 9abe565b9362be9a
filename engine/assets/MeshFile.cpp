#include "engine/assets/MeshFile.h"

#include <algorithm>
#include <cstring>

namespace engine {

namespace {

struct Header {
    char kind[4];
    std::uint32_t vertices, indices;
};
constexpr std::string_view kKind = "mesh";

}

std::string EncodeMesh(const MeshData& mesh) {
    Header header{
        {'m', 'e', 's', 'h'}, std::uint32_t(mesh.vertices.size()), std::uint32_t(mesh.indices.size())};
    std::string out(reinterpret_cast<const char*>(&header), sizeof header);
    out.append(reinterpret_cast<const char*>(mesh.vertices.data()),
               mesh.vertices.size() * sizeof(MeshVertex));
    out.append(reinterpret_cast<const char*>(mesh.indices.data()),
               mesh.indices.size() * sizeof(std::uint32_t));
    return out;
}

std::optional<MeshData> DecodeMesh(std::string_view data) {
    Header header;
    if (data.size() < sizeof header || !data.starts_with(kKind)) return {};
    std::memcpy(&header, data.data(), sizeof header);
    std::size_t vertexBytes = header.vertices * sizeof(MeshVertex);
    if (data.size() != sizeof header + vertexBytes + header.indices * sizeof(std::uint32_t)) return {};
    MeshData mesh{std::vector<MeshVertex>(header.vertices), std::vector<std::uint32_t>(header.indices)};
    std::memcpy(mesh.vertices.data(), data.data() + sizeof header, vertexBytes);
    std::memcpy(mesh.indices.data(), data.data() + sizeof header + vertexBytes, mesh.indices.size() * 4);
    if (!std::ranges::all_of(mesh.indices, [&](std::uint32_t i) { return i < header.vertices; })) return {};
    return mesh;
}

}
