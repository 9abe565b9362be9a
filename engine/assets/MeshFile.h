// Meshes as the asset build writes them: "mesh", the numbers of vertices and indices, then both arrays.
#pragma once
#include "engine/render/MeshData.h"

#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string EncodeMesh(const MeshData& mesh);
std::optional<MeshData> DecodeMesh(std::string_view data); // nothing when damaged

}
