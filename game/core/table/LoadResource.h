// Assets that are a record, such as "LevelConfig/LevelConfig_007" or "GameConfiguration".
#pragma once
#include "engine/base/Json.h"

#include <filesystem>

namespace game {

namespace detail {
bool ReadResource(const std::string& path, engine::JsonResult (*read)(std::string_view, void*), void* asset);
}

// Nothing, and a line in the log, when it is missing or damaged.
template <class T> std::optional<T> LoadResource(const std::string& path) {
    T asset;
    auto read = [](std::string_view text, void* into) {
        return engine::ReadJson(text, *static_cast<T*>(into));
    };
    if (!detail::ReadResource(path, read, &asset)) return std::nullopt;
    return asset;
}

}
