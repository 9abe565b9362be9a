#pragma once
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/scene/Layout.h"

namespace game {

// As long as this lives, layouts whose path begins so can't be read: DamagedFiles halls("Scene/Hall/").
class DamagedFiles {
public:
    explicit DamagedFiles(std::string_view damaged) {
        engine::Layout::SetSource([damaged](std::string_view path) -> std::optional<std::string> {
            if (path.starts_with(damaged)) return {};
            return engine::ReadFile(engine::Assets::PackageFolder() / "layouts" /
                                    engine::Concat(path, ".xml"));
        });
    }
    ~DamagedFiles() { engine::Layout::SetSource({}); }
    DamagedFiles(const DamagedFiles&) = delete;
};

}
