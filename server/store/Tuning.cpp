#include "server/store/Tuning.h"

#include "engine/base/Files.h"
#include "engine/base/Guard.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"

namespace game::server {

template <class T> static T Load(const std::filesystem::path& file) {
    T asset;
    const engine::JsonResult result = engine::ReadJson(engine::ReadFile(file).value_or(""), asset);
    if (!result)
        throw engine::Fault(engine::Concat("The server can't read ", file.string(), ": ", result.error));
    return asset;
}

Tuning::Tuning(const std::filesystem::path& package)
    : game(Load<GameConfiguration>(package / "GameConfiguration.json")),
      bowling(Load<BowlingPlayDataConfiguration>(package / "BowlingPlayDataConfig.json")) {}

}
