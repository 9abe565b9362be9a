// Reads assets that are a single record, a JSON file each, such as "LevelConfig/LevelConfig_007".
#pragma once
#include "engine/base/Json.h"

#include <filesystem>

namespace game {

namespace detail {
bool ReadResource(const std::string& path, engine::RecordRef asset);
}

// Nothing when the file is missing or damaged; then the log tells why.
template <class T> std::optional<T> LoadResource(const std::string& path) {
    T asset;
    if (!detail::ReadResource(path, engine::JsonRef(asset))) return std::nullopt;
    return asset;
}

}
