// Assets that are a record, such as "LevelConfig/LevelConfig_007" or "GameConfiguration".
#pragma once
#include "engine/base/Json.h"

#include <filesystem>

namespace game {

namespace detail {
bool ReadResource(const std::string& path, engine::RecordRef asset);
}

// Nothing, and a line in the log, when it is missing or damaged.
template <class T> std::optional<T> LoadResource(const std::string& path) {
    T asset;
    if (!detail::ReadResource(path, engine::JsonRef(asset))) return std::nullopt;
    return asset;
}

}
