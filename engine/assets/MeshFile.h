// Reads and writes meshes as the asset build makes them: "mesh", how many vertices and indices there are,
// then both arrays, as this machine keeps them in memory.
#pragma once
#include "engine/render/MeshData.h"

#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string EncodeMesh(const MeshData& mesh);
std::optional<MeshData> DecodeMesh(std::string_view data); // nothing when damaged

}
