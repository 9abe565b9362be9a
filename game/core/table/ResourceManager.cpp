/*
 * Keeps the two folder paths and does the part of asset loading that doesn't depend on the asset's
 * type: reading a file whole, and logging why its JSON was refused.
 */
#include "game/core/table/ResourceManager.h"

#include "engine/base/Log.h"

#include <fstream>

namespace game {

std::filesystem::path ResourceManager::loadPath, ResourceManager::writePath;

void ResourceManager::SetPaths(std::filesystem::path load, std::filesystem::path write) {
    loadPath = std::move(load);
    writePath = std::move(write);
}

// Binary mode keeps the bytes as they are, line ends included. An empty file gives an empty
// string, not nothing.
std::optional<std::string> ResourceManager::ReadFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    if (!file) return std::nullopt;
    return std::string(std::istreambuf_iterator(file), {});
}

bool ResourceManager::IsRead(const std::string& path, const engine::JsonResult& result) {
    if (!result) engine::LogError("Damaged asset ", path, ": ", result.error);
    return bool(result);
}

}
