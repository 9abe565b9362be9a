#include "engine/assets/MeshFile.h"

#include <algorithm>
#include <cstring>

namespace engine {

namespace {

struct Header {
    char kind[4] = {'m', 'e', 's', 'h'};
    std::uint32_t vertices = 0, indices = 0; // how many
};

}

std::string EncodeMesh(const MeshData& mesh) {
    const Header header{.vertices = std::uint32_t(mesh.vertices.size()),
                        .indices = std::uint32_t(mesh.indices.size())};
    std::string out(reinterpret_cast<const char*>(&header), sizeof header);
    out.append(reinterpret_cast<const char*>(mesh.vertices.data()),
               mesh.vertices.size() * sizeof(MeshVertex));
    out.append(reinterpret_cast<const char*>(mesh.indices.data()),
               mesh.indices.size() * sizeof(std::uint32_t));
    return out;
}

std::optional<MeshData> DecodeMesh(std::string_view data) {
    Header header;
    if (data.size() < sizeof header || !data.starts_with("mesh")) return std::nullopt;
    std::memcpy(&header, data.data(), sizeof header);
    const std::size_t vertexBytes = header.vertices * sizeof(MeshVertex);
    const std::size_t indexBytes = header.indices * sizeof(std::uint32_t);
    if (data.size() != sizeof header + vertexBytes + indexBytes) return std::nullopt;
    MeshData mesh{std::vector<MeshVertex>(header.vertices), std::vector<std::uint32_t>(header.indices)};
    std::memcpy(mesh.vertices.data(), data.data() + sizeof header, vertexBytes);
    std::memcpy(mesh.indices.data(), data.data() + sizeof header + vertexBytes, indexBytes);
    const bool areThere =
        std::ranges::all_of(mesh.indices, [&](std::uint32_t index) { return index < header.vertices; });
    if (!areThere) return std::nullopt;
    return mesh;
}

}
