/*
 * Loads a JSON asset from the package folder into a record that it knows only by reference, so one
 * function serves all asset types.
 */
#include "game/core/util/LoadResource.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace game {

bool detail::ReadResource(const std::string& path, engine::RecordRef asset) {
    std::filesystem::path file = engine::Assets::PackageFolder() / (path + ".json");
    std::optional<std::string> text = engine::ReadFile(file);
    // An unreadable file gets a result of its own, so both failures share the log line below.
    engine::JsonResult result =
        text ? engine::ReadJsonInto(asset, *text) : engine::JsonResult{"cannot be read"};
    if (!result) engine::LogError(file.string(), ": ", result.error);
    return bool(result);
}

}
