#pragma once
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/scene/Layout.h"

namespace game {

// For Layout::SetSource: the files whose path begins so can't be read.
inline engine::Layout::Source LayoutsWithout(std::string_view damaged) {
    return [damaged](std::string_view path) -> std::optional<std::string> {
        if (path.starts_with(damaged)) return {};
        return engine::ReadFile(engine::Assets::PackageFolder() / "layouts" / engine::Concat(path, ".xml"));
    };
}

}
